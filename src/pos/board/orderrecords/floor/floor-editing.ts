/*
 * Keeps a floor layout's edits in a working copy on the floor and stores them on request. Adding,
 * moving, changing and deleting cells each build a new array for `showLayout`, so the stored
 * layout is untouched until `saveTableSet`. A save first asks about tables that would be lost,
 * then applies the edits to the layout found in storage, and only after success drops the working
 * copy and ends the edit mode. A reset skips the working copy and writes to the shop's document
 * directly.
 */
import { inject } from '@angular/core';
import { bookingsAhead, lostTablesQuestion, StoredLayout } from '#pos/entry/layout';
import { isSameTable, randomKey, shopPath, type TableCell } from '#records';
import { findCell, gridLimits, hasLayout, layoutOf, newBrick, newTable, nextFreeNumber, withEdits } from '#records/layout';
import { tableeditModal } from '#settings';
import { tellFailure, tellIfQueued } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { ListChoice } from '../list/list-choice';
import type { TargetChoice } from '../tables/target-choice';
import type { Floor } from './floor';

const SAVED = 'Table Set has been saved';

/** The floor's edit mode. Nothing of an edit is stored before it is saved. */
export class FloorEditing extends BoardPart {
  private readonly storedLayout = inject(StoredLayout);

  /** The layout is being stored. */
  gridLoading = false;

  constructor(
    private readonly list: ListChoice,
    private readonly day: BoardDay,
    private readonly floor: Floor,
    private readonly target: TargetChoice,
  ) {
    super();
  }

  /**
   * Toggling off is neither a save nor a discard: changed cells stay on the screen as unsaved
   * edits and are there again when the mode is next turned on.
   */
  toggleGridEditmode() {
    if (this.floor.gridEditmode) return this.floor.leaveEditMode();
    // The editor could be neither fetched nor saved from.
    if (this.db.offline) return this.screen.presentToast('The table set can only be edited with a connection.');
    this.list.deselect();
    this.target.selectmode = null;
    this.floor.gridEditmode = true;
    this.screen.contentResetScroll();
    this.floor.changedGridOptions();
  }

  /**
   * The limits go first, because `showLayout` builds the grid options from them. In the other
   * order the grid would keep the size of the dropped edit.
   */
  private dropEdits() {
    this.floor.editedLimits = null;
    this.floor.showLayout(null);
  }

  /**
   * The number is sought in the edited layout, so two tables added before a save get different
   * numbers. With tables 1, 2 and 3 the new one is 4.
   */
  addTable() {
    const number = nextFreeNumber(this.floor.layout);
    this.floor.showLayout([...this.floor.layout, { ...newTable(number, number), key: randomKey() }]);
  }

  /**
   * Bricks draw their number from the same layout as tables do, since cells are looked up by
   * `tblno` alone.
   */
  addBrick() {
    this.floor.showLayout([...this.floor.layout, { ...newBrick(nextFreeNumber(this.floor.layout)), key: randomKey() }]);
  }

  /** Puts another cell in a cell's place, or none. */
  private replaceCell({ tblno }: TableCell, change: (cell: TableCell) => TableCell | []) {
    // An empty array returned by `change` vanishes in `flatMap`, which is how a cell is deleted.
    // The lookup uses the number the cell had before the change, so `change` may renumber it.
    this.floor.showLayout(this.floor.layout.flatMap(cell => (isSameTable(cell.tblno, tblno) ? change(cell) : cell)));
  }

  /**
   * Only place and size are taken from the moved cells. They may come from the drawn floor and
   * carry live marks, which must not get into the layout to be stored.
   */
  moveCells(moved: readonly TableCell[]) {
    this.floor.showLayout(
      this.floor.layout.map(cell => {
        // A cell that was not moved falls back to itself and keeps its place.
        const { x, y, cols, rows } = findCell(moved, cell.tblno) ?? cell;
        return { ...cell, x, y, cols, rows };
      }),
    );
  }

  async modifyTablecell_modal(item: TableCell) {
    const inputs = { item, gridTables: this.floor.layout, useshortno: !!this.shop.addorder_option?.useshortno };
    const { data, role } = await this.dialogs.open(this.screen.heldInView, tableeditModal, inputs);
    if (role === 'delete') this.replaceCell(item, () => []);
    if (role !== 'save' || !data) return;
    // The dialog worked on a copy, so just the fields it edits are taken over. Place, size and key
    // come from the cell as it now is in the layout.
    const { tblno, name, type, ordertype, autoshortno, apppayRequired, disableCheckout } = data.item;
    this.replaceCell(item, cell => ({ ...cell, tblno, name, type, ordertype, autoshortno, apppayRequired, disableCheckout }));
  }

  async modifyBrickcell(brick: TableCell) {
    // The button names the shape a tap leads to, not the present one.
    const shape = { text: brick.brickType ? 'Square Shape (dev)' : 'Round Shape (dev)', value: 'shape' } as const;
    const answer = await this.screen.ask('brick', () =>
      this.messages.form({
        header: `Edit Brick. ${brick.tblno}`,
        message: 'Enter brick name or color code',
        fields: {
          brickname: { placeholder: 'Brick Name', value: brick.name },
          brickcolor: { placeholder: 'Brick Color (eg. #333333)', value: brick.bgColor },
        },
        buttons: ['Delete', ...(this.gv.user?.developer ? [shape] : []), 'Done'],
      }),
    );
    if (!answer) return;
    // Delete and the shape button ignore what was typed. Name and colour are taken over by the
    // remaining button.
    this.replaceCell(brick, cell => {
      if (answer.button === 'Delete') return [];
      if (answer.button === 'shape') return { ...cell, brickType: cell.brickType ? undefined : 'circ' };
      return { ...cell, name: answer.values.brickname, bgColor: answer.values.brickcolor.trim() };
    });
  }

  async gridLimit() {
    const { tableMaxCols, tableMaxRows } = this.floor.gridLimits;
    const attributes = { inputmode: 'numeric' };
    const answer = await this.screen.ask('grid limits', () =>
      this.messages.form({
        header: 'Set Table Layout Size',
        message: 'default 10 x 15',
        fields: {
          maxCols: { placeholder: 'Max Cols (default: 10)', value: tableMaxCols, attributes },
          maxRows: { placeholder: 'Max Rows (default: 15)', value: tableMaxRows, attributes },
        },
        buttons: ['Cancel', 'Confirm'],
      }),
    );
    if (!answer) return this.floor.leaveEditMode();
    const { maxCols, maxRows } = answer.values;
    // A field left blank keeps the limit in force: 12 columns and no rows on a 10 x 15 grid gives
    // 12 x 15. The result is held as an edit and reaches storage with the next `storeLayout`.
    this.floor.editedLimits = gridLimits({ tableMaxCols: maxCols || tableMaxCols, tableMaxRows: maxRows || tableMaxRows });
    this.floor.changedGridOptions();
  }

  /** After a failure the edits are still there, to be saved again. */
  async saveTableSet() {
    // Both layouts are read together before the wait. `withEdits` needs the edits with the base
    // they were made on, and the floor may take a newer stored layout while the question is open.
    const { savedGridTables, layout } = this.floor;
    if (await this.storeLayout(stored => withEdits(stored, savedGridTables, layout))) this.screen.presentToast(SAVED);
  }

  /**
   * `change` runs once on the layout known here, to find out what would be lost, and again on the
   * stored one, so it must depend on its argument and have no side effects. The result is false
   * when a save is running, the question is declined or storing fails.
   */
  async storeLayout(change: (stored: TableCell[]) => TableCell[]): Promise<boolean> {
    if (this.gridLoading || !(await this.mayBecome(change(this.floor.savedGridTables)))) return false;
    this.gridLoading = true;
    try {
      // The new layout is taken before the edits are dropped, as dropping them draws the saved
      // layout, which would otherwise still be the old one.
      this.floor.takeStored(await this.storedLayout.change(this.shop.shopkey, change, this.floor.gridLimits));
      this.dropEdits();
      this.floor.leaveEditMode();
      return true;
    } catch (error) {
      tellFailure(this.messages, 'The table set was not saved.', error);
      return false;
    } finally {
      this.gridLoading = false;
    }
  }

  private async mayBecome(cells: TableCell[]) {
    const { shopkey, shopdata = {} } = this.shop;
    // Bookings that cannot be read count as none, so the question then rests on the day's orders
    // alone.
    const bookings = await this.screen.heldInView.latest('booked tables', bookingsAhead(this.db, shopkey, shopdata)).catch(() => []);
    // The comparison is with the saved layout, not the edited one, because orders and bookings
    // refer to tables that were really stored.
    const question = lostTablesQuestion(this.floor.savedGridTables, cells, this.day.data, bookings);
    return !question || this.screen.ask('lost tables', () => this.messages.confirm(question));
  }

  async check_discardGridChanges() {
    // Leaving first clears a working copy that equals the saved layout. What is left in
    // `editedGridTables` after it is a real change worth a question.
    this.floor.leaveEditMode();
    if (!this.floor.editedGridTables || !hasLayout(this.shop.shopdata ?? {})) return;
    const question = { header: 'Discard Changes', message: 'Are you sure want to discard all changes?', ok: 'Discard and Restore' };
    if (await this.screen.ask('discard', () => this.messages.confirm(question))) this.dropEdits();
  }

  async resetTableSet() {
    const answer = await this.screen.ask('reset layout', () =>
      this.messages.alert({
        header: 'Restore or Reset',
        subHeader: 'WARNING',
        message: 'It will be saved immediately, and the current state will be lost.',
        cssClass: 'red',
        backdropDismiss: false,
        buttons: ['Restore', 'Reset', 'Cancel'],
      }),
    );
    // The edit mode ends on Cancel too, but unsaved edits then stay. Restore drops them without
    // writing, while Reset writes.
    this.floor.leaveEditMode();
    if (answer === 'Reset') return this.removeLayout();
    if (answer !== 'Restore') return;
    this.dropEdits();
    if (hasLayout(this.shop.shopdata ?? {})) this.screen.presentToast(SAVED);
  }

  private async removeLayout() {
    // `layoutOf({})` is the layout of a shop without settings, so the question is about tables
    // which that default lacks.
    if (!(await this.mayBecome(layoutOf({})))) return;
    this.gridLoading = true;
    try {
      const outcome = await this.db.update(shopPath(this.shop.shopkey), { gridSet: null, gridLasttable: null, realTables: [] });
      this.dropEdits();
      tellIfQueued(this.messages, outcome, 'Table Set has been removed');
    } catch (error) {
      tellFailure(this.messages, 'The table set was not removed.', error);
    } finally {
      this.gridLoading = false;
    }
  }
}
