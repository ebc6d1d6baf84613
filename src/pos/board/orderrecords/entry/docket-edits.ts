import { customoptionModal } from '#menu';
import { detailModal } from '#ordering/cart';
import type { Docket, OrderChange } from '#pos/orders';
import { OrderState, roundToCent } from '#records';
import { editing, LineChangeRefused, lineIdsOf, reworking, withLineIds } from '#records/line-changes';
import { addOnEdit, splitLinesOf, withOptionEdit } from '#records/lines';
import { linesTotal } from '#records/sale';
import { tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';

export async function editoption(board: Board, order: Docket) {
  if (order.detail.state === OrderState.cancelled) return board.presentToast('Can not edit cancelled order');
  const lines = withLineIds(order.detail.item);
  const [line, another] = lines.filter(({ checked }) => checked);
  if (another) return board.presentToast('Select one menu to edit option');
  if (!line) return;
  if (line.sepKey) {
    board.presentToast('You cannot edit Combo Menu. Please modify the menu (remove and re-add).', 8000);
    board.clearCheckItem(order);
    return board.additionalMenu_modify(order);
  }

  const { data } = await board.dialogs.open(
    board.heldInView,
    detailModal,
    {
      shopkey: board.shopkey,
      shopname: board.shopname,
      shopdata: board.shopdata ?? {},
      menukey: line.menukey ?? '',
      menu: board.menus.find(({ id }) => id === line.menukey),
      title: line.menuname,
      addedmenu: line,
      splitLines: splitLinesOf(lines, line),
      orderedtype: order.orderinfo.pickup,
      comment: line.comment,
    },
    { animated: false },
  );
  if (data) await store(board, order, { lines: reworking(lines, withOptionEdit(lines, line, data, new Date())) });
}

export async function openCustomOption(board: Board, order: Docket) {
  const ids = lineIdsOf(order.detail.item, line => line.checked);
  if (!ids.length) return;
  const inputs = { shopdata: board.shopdata ?? {}, order };
  const { data } = await board.dialogs.open(board.heldInView, customoptionModal, inputs, { animated: false });
  const edit = data && addOnEdit(data, 'Custom');
  if (!edit) return;

  await store(board, order, {
    lines: editing(ids, line => ({ ...edit(line), modified: true })),
    fields: (after, before) => {
      const added = linesTotal(after.detail.item) - linesTotal(before.detail.item);
      return { 'orderinfo.ordertotal': roundToCent((before.orderinfo.ordertotal || 0) + added) };
    },
  });
}

async function store(board: Board, order: Docket, change: OrderChange) {
  // First, so that the same edit cannot be made a second time while this one is on its way.
  board.clearCheckItem(order);
  try {
    tellIfQueued(board.messages, (await board.orderLines.change(order.orderkey, change)).outcome);
  } catch (error) {
    if (error instanceof LineChangeRefused) board.presentToast(error.message, 5000, 'bottom', 'danger');
    else tellFailure(board.messages, 'The order was not changed.', error);
  }
}
