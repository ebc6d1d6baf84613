/*
 * Remembers in device storage which branch a customer chose and when, so that the greeting can be
 * skipped for a while.
 */
import type { StorageKey } from '#platform';

/** The customer's last "Start Order" at a shop. */
interface FranchiseClick {
  shopname: string;
  shopkey: string;
  /** Milliseconds, and the same time as local text. */
  dateNumber: number;
  dateString: string;
}

export const FRANCHISE_CLICKS: StorageKey<FranchiseClick[]> = { name: 'franchiseClicked' };

/**
 * Five minutes, with the last millisecond included.
 */
const QUIET_MS = 300_000;

export const choseLately = (clicks: readonly FranchiseClick[], shopkey: string, now: Date) =>
  clicks.some(click => click.shopkey === shopkey && now.getTime() - click.dateNumber <= QUIET_MS);

/**
 * Keeps one entry per shop: a repeated click replaces the earlier one in place but keeps its
 * stored name, if any. The given list is not changed.
 */
export function withClick(clicks: readonly FranchiseClick[], shopkey: string, shopname: string, now: Date): FranchiseClick[] {
  const earlier = clicks.find(click => click.shopkey === shopkey);
  const latest = { shopname: earlier?.shopname || shopname, shopkey, dateNumber: now.getTime(), dateString: now.toString() };
  return earlier ? clicks.map(click => (click === earlier ? latest : click)) : [...clicks, latest];
}
