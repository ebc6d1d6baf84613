import { type StoredTime, toDate } from '#records';

const VALID_YEARS = 3;

/** A card lasts until 23:59:59 of the day three years after its activation. One that was never activated does not expire. */
export function isExpired(activatedAt: StoredTime | null | undefined, now: Date): boolean {
  const activated = toDate(activatedAt);
  return !!activated && new Date(activated.getFullYear() + VALID_YEARS, activated.getMonth(), activated.getDate(), 23, 59, 59) <= now;
}
