/** The platform's staff set a field of an order by hand. Nothing else follows from it. */
import type { Docket } from '#pos/orders';
import { isPlatformStaff, orderPath, OrderState, toDate } from '#records';
import type { OrderFields } from '#records/confirm';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';

const STATES = [
  { label: 'Done (0)', value: OrderState.done },
  { label: 'Ready (3)', value: OrderState.ready },
  { label: 'Preparing (2)', value: OrderState.preparing },
  { label: 'New (1)', value: OrderState.new },
  { label: 'Cancel (-1)', value: OrderState.cancelled },
];

export async function changeState(board: Board, order: Docket) {
  if (!isPlatformStaff(board.gv.user)) return;
  const state = await askOnce(board.heldInView, 'order state', () =>
    board.messages.choose<OrderState>({
      header: 'Order State',
      message: 'Manually update detail.state only\n Update carefully considering side effects',
      options: STATES,
      ok: 'Update',
    }),
  );
  if (state != null) await override(board, order, { 'detail.state': state });
}

export async function changeDate(board: Board, picked: string | Date | null | undefined, order: Docket) {
  const date = toDate(picked);
  if (!date) return;
  const ask = () => board.messages.confirm({ header: 'Change date?', message: String(date), ok: 'Update' });
  if (await askOnce(board.heldInView, 'order date', ask)) await override(board, order, { 'orderinfo.orderdate': date });
}

export async function override(board: Board, { orderkey }: Docket, fields: OrderFields) {
  await board.db.update(orderPath(orderkey), fields).catch(error => tellFailure(board.messages, 'The order was not changed.', error));
}
