/** The link behind each table's printed code. */
import { deleteField, type Doc, environment, keepWatching, serverTime, type Writes } from '#platform';
import { findTable, isSameTable, newQrLinkId, qrAddress, type QrLink, qrLinkPath, qrLinksOf } from '#records';
import { askOnce, rich, tellFailure } from '#ui';
import type { Board } from '../../board';
import type { CellMarks } from '../floor/rules/live-cells';

/**
 * The part of a stored link that the board needs, with its document id as the key. The two merge
 * fields are either both present or both absent.
 */
export interface TableLink extends Pick<QrLink, 'mergeTableKey' | 'mergeTableNo'> {
  tblno: string;
  key: string;
}

/**
 * Removes the fields instead of emptying them, so the link looks as it did before any merge.
 */
export const unmerged = () => ({ mergeTableKey: deleteField(), mergeTableNo: deleteField() });

export function getUniqueQRlist(board: Board) {
  if (board.uniqueQRlist.length) board.toggleUniqueQRControl();
  followLinks(board);
}

/**
 * Each new state of the links rebuilds the whole list and then the merge marks, which are drawn
 * from that list.
 */
export function followLinks(board: Board) {
  board.held.open('table links', () =>
    keepWatching(board.db, qrLinksOf(board.shopkey), {
      next: ({ docs, fromCache }) => {
        // An empty answer from the cache may only mean that nothing has been loaded yet, so staff
        // are told only when the server says so.
        if (!docs.length && !fromCache) board.presentToast('No unique QR list');
        board.uniqueQRlist = docs.map(({ id, data: { do: table, mergeTableKey, mergeTableNo } }) => ({
          tblno: String(table),
          key: id,
          ...(mergeTableKey && mergeTableNo && { mergeTableKey, mergeTableNo }),
        }));
        markMerges(board);
      },
    }),
  );
}

/**
 * Marks both sides of each merge. With 3 and 5 merged into 7, the cells of 3 and 5 get the number
 * 7, and the cell of 7 gets a list of both.
 */
export function markMerges(board: Board) {
  const marks = new Map<string, CellMarks>();
  // Adds to the marks a table already has, because setting them afresh would lose those from an
  // earlier link.
  const add = (table: string, more: CellMarks) => marks.set(table, { ...marks.get(table), ...more });
  for (const { tblno, mergeTableKey, mergeTableNo } of board.uniqueQRlist) {
    // A table with several merged links is marked once; otherwise it would be listed twice at its
    // target.
    if (!mergeTableNo || marks.get(tblno)?.mergeTableNo) continue;
    const target = String(mergeTableNo);
    const merged = { tblno: Number(tblno), name: findTable(board.layout, tblno)?.name ?? '' };
    add(tblno, { mergeTableKey, mergeTableNo });
    add(target, { mergedTarget: [...(marks.get(target)?.mergedTarget ?? []), merged] });
  }
  board.markCells('merges', marks);
}

/**
 * The last link counts when a table has several. The changes below pick the present link in the
 * same way, and the two must stay in step.
 */
export const linkOf = (board: Board, table: Board['selectedtable']) => board.uniqueQRlist.findLast(link => isSameTable(link.tblno, table));

/**
 * One commit, decided on the links as the server has them: a change that waited on this device would leave guests with
 * codes that lead elsewhere than staff believe. `change` says false when it has nothing to write. A failure is told.
 */
export function changeLinks(board: Board, whatFailed: string, change: (links: Doc<QrLink>[], writes: Writes) => boolean): Promise<boolean> {
  const { db, messages, shopkey } = board;
  // Changes take turns under one name, so each reads the links after the one before it has
  // finished.
  return board.linkChanges.take('links', async () => {
    try {
      const links = await db.list(qrLinksOf(shopkey), { serverOnly: true });
      let isChanged = false;
      // The callback's answer is kept while the writes are gathered. If the commit then fails, the
      // catch block answers false whatever was kept.
      await db.batch(writes => (isChanged = change(links, writes)));
      return isChanged;
    } catch (error) {
      tellFailure(messages, whatFailed, error);
      return false;
    }
  });
}

export async function generateUniqueQR(board: Board) {
  const { selectedtable: table, shopkey, gv } = board;
  if (!table) return board.presentToast('No table selected.');
  // The link that staff see is remembered before the question, to be compared with the server's
  // link before anything is replaced.
  const old = linkOf(board, table);
  const message = rich`[WARNING] <br/>The current QR code will be replaced. <br/>This action cannot be undone.`;
  if (old && !(await confirm(board, { header: 'Renew QR code', message, ok: 'Renew' }))) return;

  // Made ahead of the commit, because the new document, the tables merged into this one and the
  // message all need the same key.
  const key = newQrLinkId(shopkey, board.db.newId());
  const isMade = await changeLinks(board, 'The QR code was not made.', (links, writes) => {
    const present = links.findLast(({ data }) => isSameTable(data.do, table));
    // Goes on only if the server has the very link that staff agreed to replace, or if neither
    // side has one. With "a" on the board and "b" on the server nothing is written.
    if (present?.id !== old?.key) {
      if (old) board.presentToast('This QR code was changed on another device.');
      return false;
    }
    const { displayCategory, specificCategoryToDisplay, custom, title } = present?.data ?? {};
    const made = { shopkey, do: String(table), shopname: gv.user?.shopname ?? null, createdDate: serverTime(), createdBy: gv.user?.uid };
    // The display settings carry over from the old link, and the new fields come last so that they
    // win. A merge of this table into another is not copied, so a renewed code leads to its own
    // table.
    writes.set(qrLinkPath(key), { displayCategory, specificCategoryToDisplay, custom, title, ...made });
    if (!present) return true;
    writes.delete(qrLinkPath(present.id));
    // Tables merged into this one point to it by key and would otherwise lead to the link just
    // deleted. Their table number still holds.
    for (const { id } of mergedInto(links, present.id)) writes.update(qrLinkPath(id), { mergeTableKey: key });
    return true;
  });
  if (!isMade) return;
  board.presentToast(`Generated unique QR Code. ${key}`);
  board.getUniqueQRlist();
}

export async function terminateUniqueQR(board: Board) {
  const link = selectedLink(board);
  const message = rich`[WARNING] <br/>The current QR code will be deleted. <br/>This action cannot be undone.`;
  if (!link || !(await confirm(board, { header: 'Delete QR for this table', message, ok: 'Delete' }))) return;
  await changeLinks(board, 'The QR code was not deleted.', (links, writes) => {
    // In the same commit, tables merged into this one are set free, as the link they point to goes
    // away.
    for (const { id } of mergedInto(links, link.key)) writes.update(qrLinkPath(id), unmerged());
    writes.delete(qrLinkPath(link.key));
    return true;
  });
}

export function printUniqueQR(board: Board) {
  const link = selectedLink(board);
  if (!link) return;
  const { printer_setting, shopname, gv, selectedtableName } = board;
  const address = environment.appWebOrigin + qrAddress(link.key);
  board.printfunc.printUniqueQR(printer_setting, shopname, gv.receiptPrintSelected, address, link.tblno, selectedtableName);
}

/**
 * Matches by key and not by table number, so only merges into this very link are found.
 */
const mergedInto = (links: Doc<QrLink>[], key: string) => links.filter(({ data }) => data.mergeTableKey === key);

const confirm = ({ heldInView, messages }: Board, question: Parameters<Board['messages']['confirm']>[0]) =>
  askOnce(heldInView, 'table link', () => messages.confirm({ ...question, cssClass: 'warning' }));

/** Staff are told when there is none. */
function selectedLink(board: Board) {
  const link = linkOf(board, board.selectedtable);
  if (!link) board.presentToast(board.selectedtable ? "Can't find matched table on QR list." : 'No table selected.');
  return link;
}
