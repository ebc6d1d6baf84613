import { Component, inject } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { deepCopy, isEqual, isSameTable, type TableCell } from '#records';
import { gridLimits, isBrick, isPseudoCell, layoutFields, layoutOf, withLocksOf } from '#records/layout';
import { rich } from '#ui';
import { type Dragged, followDrag } from '#ui/editing';
import { HubUiModule } from '../../frame/hub-ui';
import { Layout, type LayoutDraft } from '../layout';
import { HubSection } from '../section';

/** A floor of order-type cells alone is counted like the one that a shop starts with. */
const LAST_OF_USUAL_TABLES = 16;

/** Whether the numbering breaks after this row. */
export function endsRun(cells: readonly TableCell[], at: number) {
  return at > 0 && !isPseudoCell(cells[at]) && !isSameTable(cells[at + 1]?.tblno, Number(cells[at].tblno) + 1);
}

/** Edits the tables as a plain list. Nothing is stored before "Save". */
@Component({
  selector: 'app-grid-set',
  imports: [HubUiModule, IonReorder, IonReorderGroup],
  templateUrl: './grid-set.component.html',
  styleUrl: './grid-set.component.scss',
})
export class GridSetComponent extends HubSection {
  protected readonly layout = inject(Layout);
  /** The list is open. */
  protected toggleGridSet = false;

  protected readonly endsRun = endsRun;
  protected readonly isBrick = isBrick;
  protected readonly isPseudoCell = isPseudoCell;

  /** A table without a nickname goes by its new number. */
  setTableNumber(at: number) {
    return this.editCell(at, async (cell, cells) => {
      const values = await this.questions.askValues({
        header: `Tablet No. ${cell.tblno}`,
        message: rich`Please set new number<br />It doesn't check duplicated number`,
        fields: { number: { type: 'number', placeholder: 'Enter new number', value: cell.tblno } },
        ok: 'Confirm',
      });
      const number = Number(values?.number);
      if (!Number.isSafeInteger(number) || number < 0) return undefined;
      if (!cells.some(other => other !== cell && isSameTable(other.tblno, number)))
        return { tblno: number, ...(isSameTable(cell.name, cell.tblno) && { name: String(number) }) };
      this.questions.presentToast(`No. ${number} is already exist.`);
      return undefined;
    });
  }

  setTableName(at: number) {
    return this.editCell(at, ({ tblno, name }) =>
      this.questions.askValues({
        header: `Tablet No. ${tblno}`,
        message: rich`Please set new table name<br />It doesn't check duplicated table name`,
        fields: { name: { placeholder: 'Enter new name', value: name } },
        ok: 'Confirm',
      }),
    );
  }

  removeGrid(at: number) {
    this.beginDraft().cells.splice(at, 1);
  }

  doReorder(drag: Dragged) {
    followDrag(this.beginDraft().cells, drag);
  }

  reOrderGridSet() {
    if (!this.layout.workingLayout.length) return;
    const rank = (cell: TableCell) => (isPseudoCell(cell) ? Number.MAX_SAFE_INTEGER : Number(cell.tblno));
    this.beginDraft().cells.sort((a, b) => rank(a) - rank(b));
    this.questions.presentToast('Reordered');
  }

  /** Refused when the floor was changed elsewhere meanwhile. Tablets lock and open all day, and keep their state. */
  async saveGridSet() {
    const { layout, settings } = this;
    if (!layout.layoutDraft && !layout.workingLayout.length) return;
    const { read, cells } = this.beginDraft();
    if (!(await layout.mayBecome(cells))) return;
    const limits = gridLimits(settings.shopoptions.gridOptions);
    let isOutdated = false;
    const replace = (stored: TableCell[]) => {
      const { gridSet } = layoutFields(withLocksOf(stored, cells), limits);
      // It runs again when the answer to a save was lost, and then finds its own cells.
      isOutdated = ![withLocksOf(stored, read), gridSet].some(known => isEqual(known, stored));
      return isOutdated ? stored : gridSet;
    };
    const stored = await layout.changeLayout(replace, limits);
    if (!stored) return;
    layout.layoutDraft = undefined;
    if (isOutdated)
      this.questions.messages.toast('Not saved: the tables were changed on another device. Please edit them again.', {
        color: 'danger',
        duration: 5000,
      });
    else if (stored.every(isPseudoCell)) await settings.copy.save({ gridLasttable: LAST_OF_USUAL_TABLES });
  }

  /** Without a draft the list follows the live floor, so a question that is only looked at must not begin one. */
  private async editCell(at: number, ask: (cell: TableCell, cells: TableCell[]) => Promise<Partial<TableCell> | undefined>) {
    const draft = this.layout.layoutDraft ?? this.newDraft();
    const cell = draft.cells[at];
    const changes = await ask(cell, draft.cells);
    if (!changes) return;
    Object.assign(cell, changes);
    this.layout.layoutDraft = draft;
  }

  private beginDraft() {
    return (this.layout.layoutDraft ??= this.newDraft());
  }

  private newDraft(): LayoutDraft {
    const shop = this.settings.shopoptions;
    return { read: layoutOf(shop), cells: deepCopy(shop.gridSet) };
  }
}
