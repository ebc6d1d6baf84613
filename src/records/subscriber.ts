import type { OrderType } from './order-type';
import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `list/{shopkey}/subscriber/{id}`: a guest who has left a number for the shop's offers. */
export interface Subscriber {
  shopkey: string;
  contact: string;
  /** Names the subscriber in the opt-out link; unique across all shops. */
  sbid: string;
  subscribeStatus: boolean;
  createdDate: Stamp;
  lastVisitDate?: Stamp;
  tableOrder?: TableOrderStats;
  waitingList?: WaitlistStats;
  /** The ids of the campaigns that were sent to this number. */
  smsMarketingCount?: string[];
  optReason?: string;
  optDate?: Stamp;
}

interface TableOrderStats {
  tableOrderCount: number;
  totalAmount: number;
  averageAmount: number;
  tableOrderCreatedDate: Stamp;
  tableOrderLastVisitDate: Stamp;
}

/** `list/{shopkey}/subscriber/{id}/orderRecord/{the order's id}` */
interface SubscriberOrderRecord {
  orderDate: Stamp;
  dayType: 'weekend' | 'weekday';
  /** On the shop's clock, without leading zeros: "9:5". */
  orderTime: string;
  /** One of each for every line. */
  category: string[];
  menuName: string[];
  amount: number;
  /** 150, 100, 50 or 0: the highest that the amount reaches. */
  amountTier: number;
  type: OrderType;
}

/** A guest's registrations at the queue kiosk. The counts of people are means. */
export interface WaitlistStats {
  adults: number;
  childs: number;
  infants: number;
  /** After one visit whether a chair was asked for; then the share of visits with one. */
  infantchair: boolean | number;
  waitinglistCount: number;
  waitinglistCreatedDate?: Stamp;
  waitinglistLastVisitDate: Stamp;
}

export const subscribersPath = (shopkey: string) => collectionPath<Subscriber>('list', shopkey, 'subscriber');
export const orderRecordsPath = (shopkey: string, subscriber: string) =>
  collectionPath<SubscriberOrderRecord>(subscribersPath(shopkey), subscriber, 'orderRecord');
