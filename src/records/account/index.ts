// What people send to the platform's staff, and what these watch over.
import type { ImageRef } from '../image';
import type { Order } from '../order';
import { collectionPath, docIn, docPath } from '../paths';
import type { Stamp } from '../stamp';

/** `enquiry/{id}` */
export interface Enquiry {
  uid: string | null;
  title: string | null;
  content?: string | null;
  contact: string | null;
  createdDate: Stamp;
  /** An administrator has dealt with it. */
  checked?: boolean;
  /** Of a request to become a partner. */
  shopname?: string;
  shopaddr?: string;
  fullname?: string;
}

export const enquiriesPath = collectionPath<Enquiry>('enquiry');

/** `wishstore/{id}`: a restaurant that a customer would like to find here, and where they were when they asked. */
interface WishStore {
  uid: string | null;
  storeinfo: string;
  address: string | null;
  lat: number | null;
  lng: number | null;
  /** Absent while the customer has searched only around the device. */
  searchtype?: string;
  createdDate: Stamp;
}

export const wishstoresPath = collectionPath<WishStore>('wishstore');

/** `userdetail/{uid}`: somebody's application to drive. What they did not give is the empty text. */
export interface DriverApplication {
  email: string;
  name: string;
  mobile: string;
  city: string;
  vehicle: string;
  licence: ImageRef | '';
  passport: ImageRef | '';
  visa: string;
  /** "later" when it is to follow. */
  abn: string;
  /** "pending" at first. */
  state: string;
  createdDate: Stamp;
}

export const applicationsPath = collectionPath<DriverApplication>('userdetail');
export const applicationPath = (uid: string) => docIn(applicationsPath, uid);

/** Copies of paid carts, each of which should have become an order. No device writes them. */
export const cartOrdersPath = collectionPath<Order>('cartOrderData');

/** `savedcard/{uid}`: the card that the gateway keeps for a person. Only the functions write it. */
export interface SavedCard {
  /** The gateway's customer and payment method. */
  cid: string;
  pmid: string;
  brand?: string;
  last4?: string;
}

export const savedCardPath = (uid: string) => docPath<SavedCard>('savedcard', uid);
