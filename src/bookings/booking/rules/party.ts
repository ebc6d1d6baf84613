import type { BookedTable, BookingOptions, TableCell } from '#records';
import { peopleText } from '../../wording';

const MOST_ADULTS = 50;

export interface Party {
  adults: number;
  children: number;
}

export const bookedTable = ({ tblno, name, minimumPeople, bookablePeople }: TableCell): BookedTable => ({
  tblno,
  name: String(name),
  ...(minimumPeople && { minimumPeople: Number(minimumPeople) }),
  ...(bookablePeople && { bookablePeople: Number(bookablePeople) }),
});

/** How many adults the chosen slot or tables take, and what a guest is told who wants fewer or more. */
export interface Bounds {
  least: number;
  most: number;
  tooFew?: string;
  tooMany?: string;
}

export const unbounded: Bounds = { least: 0, most: Infinity };

export const slotBounds = (room: number): Bounds => ({
  least: 0,
  most: room,
  tooMany: `Currently, up to ${peopleText(room)} can make a booking on this time`,
});

export function tableBounds({ minimumPeople, bookablePeople }: BookedTable): Bounds {
  const [least, most] = [minimumPeople ?? 0, bookablePeople || Infinity];
  return {
    least,
    most,
    tooFew: `At least ${peopleText(least)} should be selected for this table`,
    tooMany: `Up to ${peopleText(most)} can seat on this table`,
  };
}

export function tableListBounds(tables: readonly BookedTable[]): Bounds {
  const least = tables.reduce((sum, table) => sum + (table.minimumPeople ?? 0), 0);
  const most = tables.reduce((sum, table) => sum + (table.bookablePeople ?? 0), 0) || Infinity;
  const advice = `Please select in ${least === most ? '' : `${least} ~ `}${peopleText(Math.min(most, Math.max(least, MOST_ADULTS)))}`;
  return { least, most, tooFew: advice, tooMany: advice };
}

/** The nearest number within the bounds, and why it is not the one that was wanted. */
export function withinBounds(adults: number, { least, most, tooFew, tooMany }: Bounds): { adults: number; why?: string } {
  if (adults > most) return { adults: most, why: tooMany };
  return adults < least ? { adults: least, why: tooFew } : { adults };
}

/** Whether the shop's guest limit lets the party grow (1) or shrink (-1). */
export function canAdjustGuestCount(options: BookingOptions, party: Party, who: keyof Party, step: 1 | -1): boolean {
  const { hasGuestLimit, countAdultsAndChildren, minGuest, maxGuest } = options;
  if (!hasGuestLimit || (who === 'children' && !countAdultsAndChildren)) return true;
  const count = party.adults + (countAdultsAndChildren ? party.children : 0);
  return step > 0 ? !maxGuest || count < maxGuest : !minGuest || count > minGuest;
}

export function stepAdults(options: BookingOptions, party: Party, bounds: Bounds, step: 1 | -1): { adults: number; why?: string } {
  const { adults } = party;
  if (step > 0 && adults >= MOST_ADULTS) return { adults, why: 'Too many people have been selected, please contact restaurant.' };
  if (step < 0 && adults <= 1) return { adults };
  if (step > 0 ? adults >= bounds.most : adults <= bounds.least) return { adults, why: step > 0 ? bounds.tooMany : bounds.tooFew };
  return { adults: canAdjustGuestCount(options, party, 'adults', step) ? adults + step : adults };
}
