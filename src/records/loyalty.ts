import { collectionPath, docPath } from './paths';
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
  /** The dollars paid, or refunded. */
  totalPayable: number | string;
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

/** `loyaltyProgram/{id}`: whoever collects points under a phone number. */
export interface LoyaltyMember {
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
