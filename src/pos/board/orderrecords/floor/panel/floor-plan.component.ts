import { Component, type DoCheck, input } from '@angular/core';
import { isEqual, isSameTable, type TableCell } from '#records';
import { gridSize, isBrick } from '#records/layout';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import type { FloorCell } from '../rules/live-cells';
import { FloorEditorComponent } from './floor-editor.component';
import { type FloorLook, floorLook } from './floor-look';
import { TableCellComponent } from './table-cell.component';

/** The shop's tables. The grid that lets them be dragged is fetched only for the edit mode. */
@Component({
  selector: 'app-floor-plan',
  imports: [UiModule, TableCellComponent, FloorEditorComponent],
  host: { '[class.verticalmode]': '!board().isSplit', '[style.--rows]': 'size.rows', '[style.--cols]': 'size.cols' },
  template: `
    @let page = board();
    @if (page.gridEditmode) {
      @defer (on immediate) {
        <app-floor-editor
          [layout]="page.layout"
          [showsDelivery]="page.shopdata?.deliverable !== false"
          [look]="look"
          [options]="page.grid_options"
          (moved)="page.moveCells($event)"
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
            [isSelected]="isSameTable(cell.tblno, page.selectedtable)"
            (tapped)="page.selectTablecell(cell)"
          />
        }
      </div>
    }
    @if (page.gridLoading) {
      <div class="cover"><ion-spinner aria-label="Saving" /></div>
    }
  `,
  styleUrl: './floor-plan.component.scss',
})
export class FloorPlanComponent implements DoCheck {
  readonly board = input.required<Board>();

  protected readonly isSameTable = isSameTable;
  protected look!: FloorLook;
  protected cells: FloorCell[] = [];
  protected size = gridSize([]);
  private drawn?: { all: FloorCell[]; showsDelivery: boolean };

  protected get crowding() {
    const { cols, rows } = this.size;
    if (rows > 50 || cols > 45) return 'smallercell';
    return rows > 35 || cols > 35 ? 'smallcell' : '';
  }

  /** Cells are redrawn only when they get another object. */
  ngDoCheck() {
    const board = this.board();
    const look = floorLook(board);
    if (!isEqual(look, this.look)) this.look = look;

    const showsDelivery = board.shopdata?.deliverable !== false;
    if (this.drawn?.all === board.gridTables && this.drawn.showsDelivery === showsDelivery) return;
    this.drawn = { all: board.gridTables, showsDelivery };
    this.cells = board.gridTables.filter(cell => cell.tblno !== 'delivery' || showsDelivery);
    this.size = gridSize(this.cells);
  }

  protected edit(cell: TableCell) {
    return isBrick(cell) ? this.board().modifyBrickcell(cell) : this.board().modifyTablecell_modal(cell);
  }
}
