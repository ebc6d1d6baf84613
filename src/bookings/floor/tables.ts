import type { TableCell } from '#records';

/** Guests see no cell that serves takeaway or delivery. */
export const isShown = ({ ordertype }: TableCell) => !ordertype || ordertype === 'dinein';

/** "2 - 6", "- 6", or "4" when both are the same. */
export function seatsText({ minimumPeople, bookablePeople }: TableCell): string {
  const [least, most] = [minimumPeople || '', bookablePeople || ''];
  return least === most ? String(most) : `${least} - ${most}`.trim();
}
