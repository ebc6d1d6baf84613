import { inCents } from './money';
import { collectionPath, docPath } from './paths';
import type { Query } from './query';
import type { StoredTime } from './stamp';

/** `shopGroups/{id}`: shops that give reward points together. */
export interface ShopGroup {
  name?: string;
  shopKeys?: string[];
  loyaltyEnabled?: boolean;
  /** Points for each whole dollar. */
  rewardRate?: number;
  /** Dollars; a smaller payment earns nothing. */
  minimumPurchase?: number;
  minimumPointSpent?: number;
}

export const shopGroupPath = (id: string) => docPath<ShopGroup>('shopGroups', id);

/** One earning or cancellation. It stands under the same id in the group's history and in the member's. */
export interface LoyaltyHistoryEntry {
  type: 'earn' | 'cancel';
  /** The dollars paid, or refunded; older cancellations may lack it. */
  totalPayable?: number | string;
  /** Negative when cancelled. */
  points: number;
  rewardRate: number;
  /** The kind of tender. */
  source: string;
  shopKey: string;
  pspReference: string;
  timestamp: StoredTime;
  details: string;
  phoneNumber: string;
}

export const groupHistoryPath = (group: string) => collectionPath<LoyaltyHistoryEntry>('shopGroups', group, 'loyaltyHistory');

/** The earning and the cancellations of one payment. */
export const entriesOfPayment = (group: string, shopKey: string, pspReference: string): Query<LoyaltyHistoryEntry> => ({
  collection: groupHistoryPath(group),
  where: [
    ['pspReference', '==', pspReference],
    ['shopKey', '==', shopKey],
  ],
});

/** `loyaltyProgram/{id}`: whoever collects points under a phone number. */
interface LoyaltyMember {
  phoneNumber: string;
  userId: string;
  createdAt: StoredTime;
}

export const loyaltyMembersPath = collectionPath<LoyaltyMember>('loyaltyProgram');

export interface MemberBalance {
  earnCount?: number;
  totalUsablePoints?: number;
}

export const memberBalancePath = (member: string, group: string) => docPath<MemberBalance>('loyaltyProgram', member, 'shopGroups', group);

export const memberHistoryPath = (member: string, group: string) =>
  collectionPath<LoyaltyHistoryEntry>('loyaltyProgram', member, 'shopGroups', group, 'loyaltyHistory');

/** Rounded down, but not by the noise of a product: 100 × 1.15 is 115. */
export const wholePoints = (dollars: number, rate: number) => Math.floor(inCents(dollars * rate) / 100);

/** Only whole dollars earn. */
export const pointsEarned = (paid: number | string, { rewardRate = 0 }: ShopGroup) =>
  wholePoints(Math.floor(Number(paid) || 0), rewardRate);

/** The payment that points are earned on. */
export interface EarningPayment {
  totalPaid: number | string;
  pspReference: string;
  /** The kind of tender. */
  source: string;
}

/** Where an earning stands. At "keypad" and "confirm-earn" staff work at the till, at "request-client" and "client-confirm-earn" the customer. */
export type EarningStep =
  'wait-screen' | 'keypad' | 'confirm-earn' | 'request-client' | 'client-confirm-earn' | 'cancelled-by-client' | 'client-done';

/** `devices/{id}`: a screen that faces a shop's customers. It and the till follow each other through `currentStep`. */
export interface CustomerDevice {
  currentStep: EarningStep;
  deviceName: string;
  /** From the moment the till hands an earning to the customer until it is over. */
  data?: Partial<EarningPayment>;
  deviceId: string;
  serviceType: 'loyalty';
  shopGroupId: string;
  shopID: string;
}

export const customerDevicesPath = collectionPath<CustomerDevice>('devices');
