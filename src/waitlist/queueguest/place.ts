import { HOUR_MS, type PlaceInLine, toDate } from '#records';
import {
  callingPeriod,
  currentHours,
  isInLine,
  isWithin,
  nowServing,
  type Period,
  registeredIn,
  runningDay,
  type ShopTimes,
} from '#records/waitlist';

/** Guests queue before the doors open, and are seated after they close. */
const GRACE_MS = HOUR_MS;

/** Whose registrations make up the line: those about the opening hours, or for a party that came at another time, those whom staff call. */
function linePeriod(shop: ShopTimes, registered: Date, now: Date): Period | undefined {
  const hours = currentHours(shop, now);
  if (!hours) return undefined;
  const about = { start: new Date(hours.start.getTime() - GRACE_MS), end: new Date(hours.end.getTime() + GRACE_MS) };
  const calling = callingPeriod(shop, now);
  return !isWithin(about, registered) && isWithin(calling, registered) ? calling : about;
}

/** A guest's place, the first being 1 and none 0, and the number seated last, which is empty while there is no line. */
export function placeInLine(own: PlaceInLine, parties: readonly PlaceInLine[], shop: ShopTimes, now: Date) {
  const registered = toDate(own.createdate);
  const line = registeredIn(linePeriod(shop, registered, now), parties);
  // Numbers compare only within a business day, and the hours may run past its end.
  const ownDay = runningDay(shop, registered);
  const isAhead = ({ number, createdate }: PlaceInLine) =>
    isWithin(ownDay, toDate(createdate)) ? number <= own.number : toDate(createdate) < registered;
  return { waitTeam: line.filter(party => isInLine(party) && isAhead(party)).length, lastServing: line.length ? nowServing(line) : '' };
}

export const getSuffix = (place: number) => (place > 3 && place < 21 ? 'th' : (['th', 'st', 'nd', 'rd'][place % 10] ?? 'th'));
