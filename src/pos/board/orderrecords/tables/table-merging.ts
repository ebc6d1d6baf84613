import { type Doc, serverTime } from '#platform';
import { findTable, isSameTable, type QrLink, qrLinkPath, tableLabel } from '#records';
import { rich } from '#ui';
import { BoardPart } from '../board-part';
import type { Floor } from '../floor/floor';
import type { TableSelection } from '../floor/table-selection';
import type { ListChoice } from '../list/list-choice';
import { type TableLinks, unmerged } from './table-links';
import type { TableMoving } from './table-moving';
import type { TargetChoice } from './target-choice';

const MOST_MERGED = 5;

/** Guests who scan the code of a merged table order at the table that it is merged into. */
export class TableMerging extends BoardPart {
  constructor(
    private readonly list: ListChoice,
    readonly floor: Floor,
    readonly target: TargetChoice,
    private readonly tables: TableSelection,
    private readonly links: TableLinks,
    private readonly moving: TableMoving,
  ) {
    super();
  }

  getMergeTableNo() {
    const cell = this.floor.selectedGridItem;
    return cell?.mergeTableNo ? tableLabel({ tblno: cell.mergeTableNo, name: cell.mergeTableName }) : undefined;
  }

  mergeTableLabel() {
    const cell = this.floor.selectedGridItem;
    if (cell?.mergedTarget?.length) return { icon: 'unmerge', label: 'Unmerge All' };
    return cell?.mergeTableNo ? { icon: 'unmerge', label: 'Undo Merge' } : { icon: 'merge', label: 'Merge Table' };
  }

  private labelOf(tblno: number) {
    return tableLabel(findTable(this.floor.gridTables, tblno) ?? { tblno });
  }

  async mergeTable() {
    const cell = this.floor.selectedGridItem;
    if (!cell || !this.list.isTableSelected) return;
    if (cell.mergedTarget?.length) return this.unmergeAll();
    if (cell.mergeTableNo) return this.undoMergeTable();
    if (!this.links.linkOf(cell.tblno)) return this.offerLinks();
    this.target.selectmode = 'merge';
    this.target.sourceTable = Number(cell.tblno);
    this.toastMergeTable('Select a table to merge');
  }

  toastMergeTable(prompt: string) {
    const source = Number(this.target.sourceTable);
    this.target.askForTarget(prompt, ({ tblno, mergeTableNo }) => {
      if (mergeTableNo) this.screen.presentToast('The table is already merged.', undefined, undefined, 'red');
      else void this.doMergeTable(Number(tblno), source);
    });
  }

  private async offerLinks() {
    const message = rich`Cannot find Unique QR code for this table. <br/>Please turn on Unique QR Control`;
    const question = { header: 'No QR Code', message, ok: 'Unique QR Control' };
    if (!(await this.screen.ask('merge', () => this.messages.confirm(question)))) return;
    if (await this.shop.change({ 'POS_options.uQRcontrol': true }, 'The setting')) this.links.followLinks();
  }

  async doMergeTable(target: number, source: number) {
    if (target === source) return this.screen.presentToast('A table cannot be merged into itself.');
    const isMerged = await this.links.changeLinks('The tables were not merged.', (links, writes) => {
      // A second tap has waited for the first.
      if (this.target.selectmode !== 'merge') return false;
      const refuse = (reason: string) => (this.screen.presentToast(reason), false);
      const tablesMergedInto = (table: number) =>
        new Set(links.flatMap(({ data }) => (isSameTable(data.mergeTableNo, table) ? String(data.do) : [])));
      const own = links.filter(({ data }) => isSameTable(data.do, source));
      const into = links.findLast(({ data }) => isSameTable(data.do, target));

      if (tablesMergedInto(target).size >= MOST_MERGED) return refuse('Up to five tables can be merged.');
      if (!own.length || !into) return refuse('Cannot find QR code of the target table');
      // A guest's page follows a merge one step only.
      if (into.data.mergeTableKey || tablesMergedInto(source).size) return refuse('The table is already merged.');
      const merge = { mergeTableNo: String(target), mergeTableKey: into.id, mergedDate: serverTime() };
      for (const { id } of own) writes.update(qrLinkPath(id), merge);
      return true;
    });
    if (!isMerged) return;
    this.target.clearSelectMode();
    this.tables.selectTargetTable(target);
    const message = `${this.labelOf(source)} merged into ${this.labelOf(target)}`;
    void this.screen.ask('merge', () => this.messages.alert({ header: 'Table Merged', message, buttons: ['Okay'] }));
  }

  async undoMergeTable() {
    const table = Number(this.list.selectedtable);
    const message = rich`The table that customer is connecting to <br/>will be changed immediately.`;
    const question = { header: 'Undo Merged Table', message, ok: 'Undo Merge' };
    if (await this.screen.ask('merge', () => this.messages.confirm(question))) await this.undoMergeTableWork(table);
  }

  /** Says whether any of the tables was merged. */
  async undoMergeTableWork(...tables: (number | string)[]) {
    let merged: Doc<QrLink>[] = [];
    const isUndone = await this.links.changeLinks('The merge was not undone.', (links, writes) => {
      merged = links.filter(({ data }) => data.mergeTableKey && tables.some(table => isSameTable(data.do, table)));
      for (const { id } of merged) writes.update(qrLinkPath(id), unmerged());
      return merged.length > 0;
    });
    for (const table of isUndone ? tables : []) {
      const own = merged.filter(({ data }) => isSameTable(data.do, table));
      const codes = own.map(({ id }) => id);
      if (own.length) await this.moving.offerOrdersOf(Number(table), codes, Number(own[0].data.mergeTableNo));
    }
    return isUndone;
  }

  async unmergeAll() {
    const merged = this.floor.selectedGridItem?.mergedTarget ?? [];
    const labels = merged.map(table => tableLabel(table)).join(', ');
    const message = rich`The table that customer is connecting to <br/>will be changed immediately: <br/>${labels}`;
    const question = { header: 'Unmerge All Tables', message, cancel: 'Okay', ok: 'Unmerge All' };
    if (await this.screen.ask('merge', () => this.messages.confirm(question)))
      await this.undoMergeTableWork(...merged.map(({ tblno }) => tblno));
  }

  async selectMergedTable(table: number | string) {
    const buttons = ['Select Table', { text: 'Undo Merge', role: 'destructive' }, 'Cancel'] as const;
    const choice = await this.screen.ask('merge', () => this.messages.sheet({ header: `Table.${table}`, buttons }));
    if (choice === 'Select Table') this.tables.selectTargetTable(table);
    else if (choice === 'Undo Merge') await this.undoMergeTableWork(table);
  }
}
