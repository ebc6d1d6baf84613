/** The codes that a shop can ask of guests who order at a table. */
import { environment } from '#platform';
import { shopAddress, tableCodePath, tableNumber } from '#records';
import { isTable, layoutOf } from '#records/layout';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';

export type TableOrNone = number | string | null | undefined;

export async function askToSwitch(board: Board) {
  if (board.setTableorderPassword) return board.settableorderpwd();
  const wanted = await askOnce(board.heldInView, 'order code', () =>
    board.messages.confirm({
      header: 'Set Order Code',
      message:
        "Would you like to set an ORDER CODE for customer table orders? If it's activated, customers placing orders at the table will need to enter an ORDER CODE.",
      ok: 'Set Order Code',
    }),
  );
  // Another device may have turned them on while the question was open.
  if (wanted && !board.setTableorderPassword) await board.settableorderpwd();
}

export async function switchCodes(board: Board) {
  const tables = layoutOf(board.shopdata ?? {}).filter(isTable);
  await board.tableCodes
    .setRequired(board.shopkey, !board.setTableorderPassword, tables)
    .catch(error => tellFailure(board.messages, 'The order codes were not changed.', error));
}

/** The new code; nothing when it was refused. */
export async function renew(board: Board, tableno: TableOrNone) {
  const table = tableNumber(tableno);
  if (!table) return undefined;
  try {
    return (await board.tableCodes.renew(board.shopkey, table)).pwd;
  } catch (error) {
    tellFailure(board.messages, 'The order code was not renewed.', error);
    return undefined;
  }
}

export async function renewAndShow(board: Board, table: TableOrNone) {
  const code = await board.updatepwd(table);
  if (code) board.presentToast(`Updated the QR Password: ${code}`, 4000);
}

export async function printTicket(board: Board, tableno: TableOrNone) {
  const { shopkey, shopname = '', printer_setting, gv } = board;
  const table = tableNumber(tableno);
  try {
    const code = table && (await board.db.get(tableCodePath(shopkey, table)))?.pwd;
    if (!code) return void board.messages.alert({ message: 'Password not found.' });
    const link = `${environment.appWebOrigin}${shopAddress(shopkey, shopname, table)}?ordercode=${code}`;
    board.printfunc.printQRPWD(printer_setting, table, code, shopname, gv.receiptPrintSelected, link);
  } catch (error) {
    tellFailure(board.messages, 'The order code could not be read.', error);
  }
}
