import { slugOf } from '../keys';
import type { ShopPart } from '../user';

const MOST_PARTS = 5;

export const TOO_MANY_PARTS = `Maximum number of group is ${MOST_PARTS}`;

export const hasRoomForPart = (partlist: ShopPart[]) => partlist.filter(part => !part.hide).length < MOST_PARTS;

/** Why a shop cannot have a new part of this title, if it cannot. */
export function newPartRefusal(partlist: ShopPart[], title: string): string | undefined {
  if (!hasRoomForPart(partlist)) return TOO_MANY_PARTS;
  return partlist.some(part => slugOf(part.title) === slugOf(title)) ? 'You already have the part. please enter new part' : undefined;
}

export function withPartMoved(partlist: ShopPart[], partkey: string, direction: 'up' | 'down'): ShopPart[] {
  const from = partlist.findIndex(part => part.partkey === partkey);
  const to = from + (direction === 'up' ? -1 : 1);
  return from >= 0 && partlist[to] ? partlist.with(from, partlist[to]).with(to, partlist[from]) : partlist;
}
