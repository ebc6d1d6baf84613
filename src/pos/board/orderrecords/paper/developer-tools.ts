/** What developers have on a docket: a look at its stored fields, and the repair of a bill's other dockets. */
import type { Docket } from '#pos/orders';
import { type Changes, type Order, type OrderLine, orderPath, toDate } from '#records';
import { askOnce, rich, tellFailure } from '#ui';
import type { Board } from '../../board';

/**
 * A docket has more fields than a dialog is high, so the message is aligned left and its height is
 * limited by this class list.
 */
const LISTING = 'text-left max-height';
const RULE = '-'.repeat(65);

/**
 * The null test is needed because `typeof null` is 'object'. Arrays pass as well, so a caller that
 * treats them differently has to test for them first, as `fieldRow` does.
 */
const isNested = (value: unknown): value is object => typeof value === 'object' && value !== null;
/**
 * Keys are compared as text, which also holds for the indexes of an array: twelve lines are listed
 * as 0, 1, 10, 11, 2 and so on. Keys of one object are distinct, so the comparison needs no case
 * for equal ones.
 */
const entriesOf = (value: object): [string, unknown][] => Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1));
/**
 * Strings go out without quotes. An object with `seconds` is taken for a timestamp and shown as a
 * date, and the rest becomes JSON.
 */
const textOf = (value: unknown) =>
  typeof value === 'string' ? value : isNested(value) && 'seconds' in value ? String(toDate(value as never)) : JSON.stringify(value);

/**
 * Arrays are tested first, since they would also pass as nested objects, and show just their
 * length. An object is opened one level further, and what lies below that is put on one line by
 * `textOf`.
 */
function fieldRow([key, value]: [string, unknown]) {
  if (Array.isArray(value)) return rich`&emsp;${key}: length ${value.length}<br>`;
  if (!isNested(value) || 'seconds' in value) return rich`&emsp;${key}: ${textOf(value)}<br>`;
  return rich`&emsp;${key}<br>${entriesOf(value).map(([name, inner]) => rich`&emsp;&emsp;↳ ${name}: ${textOf(inner)}<br>`)}`;
}

const section = ([key, value]: [string, unknown]) =>
  rich`<b>${key}</b><br>${isNested(value) ? entriesOf(value).map(fieldRow) : rich`&emsp;${textOf(value)}<br>`}${RULE}<br>`;

/**
 * Stored values enter as placeholders of `rich`, not as joined strings. A customer's comment such
 * as `<b>hot</b>` has to appear as it was typed.
 */
const listing = (record: object) => rich`${entriesOf(record).map(section)}`;

/**
 * The lines arrive as an array, so each index becomes a heading with the fields of that line below
 * it.
 */
export function showLines(board: Board, lines: OrderLine[]) {
  const view = { header: 'item', message: listing(lines), cssClass: LISTING, buttons: ['Close'] };
  return askOnce(board.heldInView, 'inspector', () => board.messages.alert(view));
}

/**
 * Reads the stored record afresh instead of listing the docket in hand. A record that is gone
 * gives an empty listing, and the key can still be copied.
 */
export async function showOrder(board: Board, { orderkey, orderinfo }: Docket) {
  try {
    const message = listing((await board.db.get(orderPath(orderkey))) ?? {});
    const view = { header: `#${orderinfo.orderno || ' - '}`, message, cssClass: LISTING, buttons: ['Copy Orderkey', 'Close'] };
    if (await askOnce(board.heldInView, 'inspector', () => board.messages.alert(view))) await board.copyClipboard(orderkey);
  } catch (error) {
    tellFailure(board.messages, 'The order could not be read.', error);
  }
}

const REPAIR_HELP = `Enter the id of one docket of the group bill that was processed correctly. Every docket in its orderkeyArr gets its \
orderinfo.paid, ordernoArr, orderkeyArr, stateArr, paydate and groupbill.

Careful: if that order is finished (processdone), its detail.processdone, state, tablenowas, tableno and dineinno are set as well.`;

export async function repairGroupPayment(board: Board) {
  const answer = await askOnce(board.heldInView, 'repair', () =>
    board.messages.form({
      header: 'Mark as paid with datas',
      subHeader: '(dev)',
      message: REPAIR_HELP,
      fields: { docketid: { placeholder: 'Docket id' } },
      buttons: ['Cancel', 'Mark as paid All Group Dockets'],
    }),
  );
  if (!answer) return;
  const id = answer.values.docketid.trim();
  if (!id) return board.presentToast('Please enter Docket id which is processed successfully');
  try {
    // The source and the dockets it names are read before the first update, so they change
    // together or not at all. With the keys gone, a and b, where the first has no record, a and b
    // are updated. An unknown id gives an empty list and writes nothing.
    await board.db.transaction(async transaction => {
      const source = await transaction.get(orderPath(id));
      const paths = (source?.orderinfo.orderkeyArr ?? []).map(key => orderPath(key));
      const orders = await Promise.all(paths.map(path => transaction.get(path)));
      for (const [at, path] of paths.entries()) if (source && orders[at]) transaction.update(path, groupFields(source));
    });
  } catch (error) {
    console.warn('The group payment was not repaired.', error);
    board.presentToast('Error');
  }
}

/**
 * Dotted paths change single fields and leave the rest of `orderinfo` and `detail` as it was. The
 * table fields fall back to null, so a docket still at table 7 loses its `tableno` when the
 * finished source has none.
 */
function groupFields({ orderinfo, detail }: Order): Changes<Order> {
  const fields = {
    'orderinfo.paid': orderinfo.paid,
    'orderinfo.billKey': orderinfo.billKey,
    'orderinfo.groupbill': orderinfo.groupbill,
    'orderinfo.orderkeyArr': orderinfo.orderkeyArr,
    'orderinfo.ordernoArr': orderinfo.ordernoArr,
    'orderinfo.stateArr': orderinfo.stateArr,
    'orderinfo.paydate': orderinfo.paydate,
    ...(detail.processdone && {
      'detail.processdone': detail.processdone,
      'detail.state': detail.state,
      'detail.tablenowas': detail.tablenowas ?? null,
      'detail.tableno': detail.tableno ?? null,
      'detail.dineinno': detail.dineinno ?? null,
    }),
  } satisfies Changes<Order>;
  // A field that the source lacks is dropped, and the docket keeps its own value. Null passes this
  // filter, as it is what clears a table.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Changes<Order>;
}
