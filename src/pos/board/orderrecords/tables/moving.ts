/** Dockets go to another table, back again, or off their table as a takeaway. Their bills go with them. */
import { changeBillDockets, type Docket } from '#pos/orders';
import { findTable, orderPath, type OrderType, tableNickname, tableNumber, type TempBill } from '#records';
import { askOnce, rich, tellFailure, tellIfQueued, whileShown, type Wording } from '#ui';
import type { Board } from '../../board';
import { leaveEditMode } from '../floor/editing';
import { deselect } from '../floor/selection';
import type { Move } from '../moves/move-rules';
import { storeMoves } from '../moves/store-move';
import { backTo, billDocketAt, keepsOrderType, type Seat, seatAt, standsAt, takeaway, toSeat } from './seating';

const PROMPT = 'Select a table to move';
const SLOW_MOVE_MS = 1000;

/**
 * Goes by the orders that the board holds at this moment, so calling it again after a wait can
 * give a different list.
 */
const docketsAt = (board: Board, table: number) => board.data.filter(docket => standsAt(docket, table));

export function moveTable(board: Board) {
  const table = tableNumber(board.selectedtable);
  const dockets = table === null ? [] : docketsAt(board, table);
  // Has to come between the reading and the setting: it may drop the selection that the table was
  // read from, and it resets the mode, the source table and the dockets that are filled in below.
  board.clearSelectMode();
  if (!dockets.length) return;
  board.selectmode = 'move';
  board.sourceTable = table;
  board.selecteditemArr = dockets;
  board.moveTableToast(PROMPT);
}

/**
 * Where the board does not work with tables, only the order type changes. Otherwise the docket
 * waits for a target, and a source table of null marks it as a single docket and not a whole
 * table.
 */
export async function setTable(board: Board, order: Docket) {
  if (board.POSTYPE !== 'table') return changeOrderType(board, order, 'dinein');
  board.selectmode = 'move';
  board.sourceTable = null;
  board.selecteditemArr = [order];
  board.moveTableToast(PROMPT);
  board.moreoption({ ...order, moreon: false });
}

/** What the prompt says is on its way: "#123456" or "3 dockets". */
export function movingLabel({ sourceTable, selecteditemArr: dockets }: Board) {
  if (sourceTable === null) return `#${dockets[0].orderinfo.orderno}`;
  return `${dockets.length} ${dockets.length > 1 ? 'dockets' : 'docket'}`;
}

export async function movetoTable(board: Board, target: number, source: number | null) {
  if (board.isMovingDockets) return;
  leaveEditMode(board);
  // A free target, or the table the dockets already stand at, needs no question, and no saved bill
  // is given up on this way.
  if (target === source || !docketsAt(board, target).length) return board.movetoTableFunc(target, source);

  // Joining two parties makes the saved bills of both tables out of date, so both are looked up.
  // Moving 3 to 7 with a bill saved only at 7 names "Table.7" in the question and asks for the
  // discard.
  const tables = source === null ? [target] : [source, target];
  const saved = await Promise.all(tables.map(table => board.savedBills.find(board.shopkey, table)));
  const discarded = tables.flatMap((table, at) => (saved[at] ? `Table.${table}` : [])).join(', ');
  const message = discarded ? rich`Are you sure to move?<br />Temporary saved bill will be discarded: ${discarded}` : undefined;
  if (await askToJoin(board, message)) await board.movetoTableFunc(target, source, !!discarded);
}

/** Guests at one table get one bill. */
function askToJoin({ heldInView, messages }: Board, message: Wording = 'Are you sure to move?') {
  return askOnce(heldInView, 'occupied table', () => messages.confirm({ header: 'This table already has order', message, ok: 'Move' }));
}

/** Saved bills are discarded only once the dockets have moved. */
export async function movetoTableFunc(board: Board, target: number, source: number | null, discardsSavedBills: boolean) {
  // Checked again because the mode may have been cancelled, or another move begun, while the
  // question was open.
  if (board.selectmode !== 'move' || board.isMovingDockets) return;
  // A whole table is read anew, so a docket that came in while staff were choosing moves with the
  // rest. A single docket is the one kept when the mode began.
  const dockets = board.sourceTable === null ? board.selecteditemArr : docketsAt(board, board.sourceTable);
  const seat = seatAt(target, findTable(board.gridTables, target));

  board.isMovingDockets = true;
  // The loading sign appears only if the move takes longer than a second, so quick moves do not
  // flicker.
  board.held.after('slow move', SLOW_MOVE_MS, () =>
    whileShown(board.held, 'moving', board.messages.loading('Moving Dockets', { spinner: 'circles', duration: 8000 })),
  );
  try {
    const moved = await store(board, dockets, toSeat(seat, source));
    // The mode stays on when nothing moved, so another table can be chosen. The reason has been
    // told by store.
    if (!moved.length) return;
    takeBillsAlong(board, moved, seat, source);
    // After staff agreed to the discard the bills of both tables go; a docket without a source
    // passes the target twice. Otherwise the saved bill follows its orders.
    await (discardsSavedBills ? board.discardTempBillBoth(target, source ?? target) : takeSavedBillAlong(board, moved, seat, source));
    board.clearSelectMode();
    board.settabledata(target);
  } finally {
    board.isMovingDockets = false;
    // Both names are released, since the move may end before the timer has fired or after the sign
    // is up.
    board.held.release('slow move', 'moving');
  }
}

export async function undoTableMove(board: Board, order: Docket) {
  const [previous, current] = [tableNumber(order.detail.tablenowas), tableNumber(order.detail.tableno)];
  // Only one step of history is kept on the order, so without a former table there is nowhere to
  // go back to.
  if (previous === null) return board.presentToast("Can't find table history");
  if (docketsAt(board, previous).length && !(await askToJoin(board))) return;
  const tableName = tableNickname(findTable(board.gridTables, previous)?.name);
  // The order keeps its present type; going back changes the table and its name.
  const seat = { tableno: previous, tableName, pickup: order.orderinfo.pickup };
  const moved = await store(board, [order], backTo(seat, current));
  if (!moved.length) return;
  takeBillsAlong(board, moved, seat, current);
  await takeSavedBillAlong(board, moved, seat, current);
  board.settabledata(previous);
}

export async function settakeaway(board: Board, order: Docket) {
  if (board.POSTYPE !== 'table' || keepsOrderType(order)) return changeOrderType(board, order, 'pickup');
  // Only a dine-in order is taken off its table here.
  if (order.orderinfo.pickup !== 'dinein') return;
  const table = tableNumber(order.detail.tableno);
  const moved = await store(board, [order], toSeat(takeaway, table));
  if (!moved.length) return;
  takeBillsAlong(board, moved, takeaway, table);
  await takeSavedBillAlong(board, moved, takeaway, table);
  deselect(board);
  board.closeMorePanels();
}

/**
 * Writes the order type alone and leaves the order's table as it is.
 */
async function changeOrderType(board: Board, order: Docket, pickup: OrderType) {
  if (keepsOrderType(order)) return board.presentToast('An order that was paid in the app keeps its order type.');
  try {
    tellIfQueued(board.messages, await board.db.update(orderPath(order.orderkey), { 'orderinfo.pickup': pickup }));
    deselect(board);
    board.closeMorePanels();
  } catch (error) {
    tellFailure(board.messages, 'The order type was not changed.', error);
  }
}

/** In one commit. Gives the keys of the orders that moved; staff are told when none did. */
async function store(board: Board, dockets: Docket[], move: Move): Promise<string[]> {
  // The dockets may have been set aside when the mode began, so the board's newest copy is
  // preferred and the older one serves only if there is none.
  const newest = dockets.map(docket => board.dockets.get(docket.orderkey) ?? docket);
  try {
    // A result without an order or without fields means that the docket stayed where it was. Of
    // three dockets with one such result, two keys come back.
    const moved = (await storeMoves(board.db, newest, move)).flatMap(({ order, fields }) => (order && fields ? order.orderkey : []));
    if (!moved.length) board.presentToast('Nothing was moved. The order was moved, paid or cancelled meanwhile.', 5000);
    return moved;
  } catch (error) {
    tellFailure(board.messages, 'Nothing was moved.', error);
    // A failure looks like a move of nothing, so callers need a single check on the length.
    return [];
  }
}

/** Nobody waits for it, since it needs the server. */
function takeBillsAlong({ db, shopkey, messages }: Board, orderkeys: string[], seat: Seat, from: number | null) {
  // The stored bills are changed one after another. The error is handled below because no caller
  // waits for this work.
  const following = async () => {
    for (const orderkey of orderkeys) await changeBillDockets(db, shopkey, orderkey, docket => billDocketAt(docket, seat, from));
  };
  following().catch(error => tellFailure(messages, 'The stored bill still names the old table.', error));
}

/** A part payment goes with the last of its orders to leave, and never takes the place of another party's. */
async function takeSavedBillAlong(board: Board, moved: string[], to: Pick<Seat, 'tableno' | 'pickup'>, from: number | null) {
  const { savedBills, shopkey } = board;
  // A saved bill is still needed if an unpaid order on it remains at the table. The moved orders
  // are left out by key, since the board may still show them at the old place. For a bill of A and
  // B, moving A leaves it there while B is unpaid, and moving B later takes it along. A bill
  // without a list of keys counts for every unpaid order at the table.
  const isInUse = (saved: TempBill | undefined, table: number) => {
    const own = saved?.tbldata[0]?.orderkeyArr;
    const unpaid = docketsAt(board, table).filter(({ orderkey, orderinfo }) => !orderinfo.paid && !moved.includes(orderkey));
    return !!saved && unpaid.some(({ orderkey }) => !own || own.includes(orderkey));
  };
  // Without a former table, or with the same one, there is no bill to carry.
  if (from === null || from === to.tableno) return;
  const saved = await savedBills.find(shopkey, from);
  if (!saved || isInUse(saved, from)) return;

  // A seat of another order type counts as no table here, even if it has a number.
  const table = to.pickup === 'dinein' ? to.tableno : null;
  // The bill takes the new table's place only if no unpaid order there relies on a bill of its
  // own. In the other cases it is detached from its old table.
  if (table !== null && !isInUse(await savedBills.find(shopkey, table), table)) await board.moveSavedBill(table, from);
  else await savedBills.detach(shopkey, saved);
}
