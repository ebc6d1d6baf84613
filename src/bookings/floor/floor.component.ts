/*
 * Lays a shop's tables out on a CSS grid, without changing them. The given cells are filtered by
 * `isShown`, the grid is sized from those that remain, and each is placed by its x, y, cols and
 * rows. Bricks are drawn here; other cells go to the template that the parent puts inside this
 * component, as its implicit value. The signals compare by reference, so a changed table shows
 * only when the parent passes a new array.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, contentChild, input, TemplateRef } from '@angular/core';
import type { TableCell } from '#records';
import { gridSize, isBrick } from '#records/layout';
import { isShown } from './tables';

/** The floor as it was laid out, to look at only. Its content is the template of one table. */
@Component({
  selector: 'app-booking-floor',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div
      class="floor"
      [class.smallcell]="size().cols > 35 || size().rows > 35"
      [class.smallercell]="size().cols > 45 || size().rows > 50"
      [style.--cols]="size().cols"
    >
      @for (cell of shown(); track cell.tblno) {
        <div class="cell" [style.grid-column]="cell.x + 1 + ' / span ' + cell.cols" [style.grid-row]="cell.y + 1 + ' / span ' + cell.rows">
          @if (isBrick(cell)) {
            <div class="sv-table brick" [class.brickCirc]="cell.brickType === 'circ'" [style.background-color]="cell.bgColor">
              {{ cell.name }}
            </div>
          } @else {
            <ng-container *ngTemplateOutlet="table(); context: { $implicit: cell }" />
          }
        </div>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      overflow-x: auto;
    }
    .floor {
      --unit: 0.8125rem;
      display: grid;
      grid-template-columns: repeat(var(--cols), minmax(var(--least, var(--unit)), 1.5rem));
      grid-auto-rows: var(--least, calc(var(--unit) + 3px));
      justify-content: safe center;
    }
    .smallcell {
      --unit: 0.78125rem;
    }
    .smallercell {
      --unit: 0.75rem;
    }
    .cell {
      display: grid;
      grid-template: minmax(0, 1fr) / minmax(0, 1fr);
      padding: 2.5px;
    }
    .brick {
      min-width: 0;
      min-height: 0;
      overflow: hidden;
      font-size: var(--sv-xs);
      background: var(--sv-sunken);
    }
  `,
})
export class BookingFloorComponent {
  readonly cells = input.required<readonly TableCell[]>();
  /**
   * Required, so reading it without a template in the content throws.
   */
  readonly table = contentChild.required(TemplateRef);

  readonly shown = computed(() => this.cells().filter(isShown));
  /**
   * Measured after filtering, so hidden cells don't widen the floor. With 48 columns both size
   * classes apply, and the later style rule wins.
   */
  readonly size = computed(() => gridSize(this.shown()));
  readonly isBrick = isBrick;
}
