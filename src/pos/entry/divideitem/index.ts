import type { Held } from '#platform';
import type { OrderLine } from '#records';
import type { Division } from '#records/lines';
import { type Dialogs, popover } from '#ui';

export const divideitemPopover = popover(() => import('./divideitem.component').then(m => m.DivideitemComponent), { animated: false });

/** How a line is to be cut, if at all. Of two units nothing needs to be asked. */
export async function askDivision(dialogs: Dialogs, held: Held, item: OrderLine, event?: Event): Promise<Division | undefined> {
  if (item.quantity <= 2) return item.quantity === 2 ? 'individual' : undefined;
  const { data } = await dialogs.open(held, divideitemPopover, { item }, { event });
  return data?.val || undefined;
}
