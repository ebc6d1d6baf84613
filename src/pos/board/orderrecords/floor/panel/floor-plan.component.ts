/*
 * Draws the floor either as a plain CSS grid of cells or, in edit mode, as the draggable editor,
 * and passes taps and edits on to the selection and the editing object. The inputs are objects
 * that change inside, so each check compares them with what was drawn last and replaces look,
 * cells and size only on a real difference. The cells are OnPush and rely on that.
 */
import { Component, type DoCheck, Input } from '@angular/core';
import { isEqual, isSameTable, type TableCell } from '#records';
import { gridSize, isBrick } from '#records/layout';
import { UiModule } from '#ui/controls';
import type { TableTimers } from '../../tables/table-timers';
import type { MarketplaceLink } from '../../tools/marketplace';
import type { FloorEditing } from '../floor-editing';
import type { FloorCell } from '../rules/live-cells';
import type { TableSelection } from '../table-selection';
import { FloorEditorComponent } from './floor-editor.component';
import { type FloorLook, floorLook } from './floor-look';
import { TableCellComponent } from './table-cell.component';

/** The shop's tables. The grid that lets them be dragged is fetched only for the edit mode. */
@Component({
  selector: 'app-floor-plan',
  imports: [UiModule, TableCellComponent, FloorEditorComponent],
  host: { '[style.--rows]': 'size.rows', '[style.--cols]': 'size.cols' },
  template: `
    @if (tables.floor.gridEditmode) {
      @defer (on immediate) {
        <app-floor-editor
          [layout]="tables.floor.layout"
          [showsDelivery]="tables.shop.shopdata?.deliverable !== false"
          [look]="look"
          [options]="tables.floor.grid_options"
          (moved)="editing.moveCells($event)"
          (edited)="edit($event)"
        />
      } @error {
        <p class="sv-empty">The editor did not load. Check the connection and reload.</p>
      }
    } @else {
      <div class="cells" role="group" aria-label="Tables" [class]="crowding">
        @for (cell of cells; track cell.tblno) {
          <app-table-cell
            [style.grid-area]="cell.y + 1 + ' / ' + (cell.x + 1) + ' / span ' + cell.rows + ' / span ' + cell.cols"
            [cell]="cell"
            [look]="look"
            [isSelected]="isSameTable(cell.tblno, tables.list.selectedtable)"
            (tapped)="tables.selectTablecell(cell)"
          />
        }
      </div>
    }
    @if (editing.gridLoading) {
      <div class="cover"><ion-spinner aria-label="Saving" /></div>
    }
  `,
  styleUrl: './floor-plan.component.scss',
})
export class FloorPlanComponent implements DoCheck {
  @Input({ required: true }) tables!: TableSelection;
  @Input({ required: true }) editing!: FloorEditing;
  @Input({ required: true }) timers!: TableTimers;
  @Input({ required: true }) marketplace!: MarketplaceLink;

  protected readonly isSameTable = isSameTable;
  protected look!: FloorLook;
  protected cells: FloorCell[] = [];
  protected size = gridSize([]);
  private drawn?: { all: FloorCell[]; showsDelivery: boolean };

  protected get crowding() {
    const { cols, rows } = this.size;
    // The higher limits come first, because a floor beyond them is beyond the lower ones too: 51
    // rows give "smallercell", 36 give "smallcell", and 35 by 35 gives no class.
    if (rows > 50 || cols > 45) return 'smallercell';
    return rows > 35 || cols > 35 ? 'smallcell' : '';
  }

  /** Cells are redrawn only when they get another object. */
  ngDoCheck() {
    const { floor, shop } = this.tables;
    const look = floorLook(this.tables, this.timers, this.marketplace);
    // floorLook returns a new object each time. Keeping the old one while the content is equal
    // stops every cell from being redrawn on every check.
    if (!isEqual(look, this.look)) this.look = look;

    const showsDelivery = shop.shopdata?.deliverable !== false;
    // The list is compared by identity, so a cell changed inside the same array would go unnoticed
    // here; gridTables has to be replaced by a new array.
    if (this.drawn?.all === floor.gridTables && this.drawn.showsDelivery === showsDelivery) return;
    this.drawn = { all: floor.gridTables, showsDelivery };
    // Only an explicit false in deliverable hides the delivery cell. The size is then taken from
    // the cells that remain.
    this.cells = floor.gridTables.filter(cell => cell.tblno !== 'delivery' || showsDelivery);
    this.size = gridSize(this.cells);
  }

  protected edit(cell: TableCell) {
    return isBrick(cell) ? this.editing.modifyBrickcell(cell) : this.editing.modifyTablecell_modal(cell);
  }
}
