import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { Gridster, type GridsterConfig, GridsterItem } from 'angular-gridster2';
import type { TableCell } from '#records';
import { findCell } from '#records/layout';
import { vacant } from '../rules/occupancy';
import type { FloorLook } from './floor-look';
import { TableCellComponent } from './table-cell.component';

/** The floor while it is edited: its cells can be dragged and resized. */
@Component({
  selector: 'app-floor-editor',
  imports: [Gridster, GridsterItem, TableCellComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <gridster [options]="options()">
      @for (item of items(); track item.tblno) {
        <gridster-item [item]="item" (itemChange)="tellPlaces()">
          <app-table-cell [cell]="item" [look]="look()" (edited)="edit(item)" />
        </gridster-item>
      }
    </gridster>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
    }
    gridster {
      border-radius: var(--sv-r);
      background: var(--sv-sunken);
    }
    gridster-item {
      border-radius: var(--sv-r);
      background: none;
      transition: none;
      cursor: move;
      user-select: none;
      touch-action: none;
    }
    app-table-cell {
      height: 100%;
    }
  `,
})
export class FloorEditorComponent {
  readonly layout = input.required<TableCell[]>();
  readonly showsDelivery = input(false);
  readonly look = input.required<FloorLook>();
  readonly options = input.required<GridsterConfig>();
  readonly moved = output<TableCell[]>();
  readonly edited = output<TableCell>();

  /** Copies, because the grid writes into them; drawn as solid tables. An order that arrives leaves them, and a drag, alone. */
  protected readonly items = computed(() =>
    this.layout()
      .filter(cell => cell.tblno !== 'delivery' || this.showsDelivery())
      .map(cell => ({ ...cell, ...vacant, state: 'exist' as const })),
  );
  private readonly grid = viewChild(Gridster);

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sizes = new ResizeObserver(() => this.grid()?.api.resize());
    // Before its first drawing, the grid is there but has no options yet.
    afterNextRender(() => sizes.observe(element));
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
  }

  /** A drag may push other cells along, which the grid tells one by one. */
  protected tellPlaces() {
    queueMicrotask(() => this.moved.emit(this.items()));
  }

  protected edit({ tblno }: TableCell) {
    this.edited.emit(findCell(this.layout(), tblno)!);
  }
}
