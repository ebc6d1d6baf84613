import type { Shop, TableCell } from '#records';
import { isPseudoCell, layoutOf } from '#records/layout';

/** The tables and bricks of the shop's floor, none on top of another. */
export const floorOf = (shop: Shop) => layoutOf(shop).filter(cell => !isPseudoCell(cell));

/** Guests see no cell that serves takeaway or delivery. */
export const isShown = ({ ordertype }: TableCell) => !ordertype || ordertype === 'dinein';

/** "2 - 6", "- 6", or "4" when both are the same. */
export function seatsText({ minimumPeople, bookablePeople }: TableCell): string {
  const [least, most] = [minimumPeople || '', bookablePeople || ''];
  return least === most ? String(most) : `${least} - ${most}`.trim();
}
