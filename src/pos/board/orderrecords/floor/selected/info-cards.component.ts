/*
 * Presents the selected table's cards, drawing on the selection, merging, guest and timer objects
 * that the parent must pass in. The class holds only constants of its own, and the timer button's
 * wording is worked out on each read.
 */
import { Component, Input } from '@angular/core';
import { tableLabel } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { TableGuests } from '../../tables/table-guests';
import type { TableMerging } from '../../tables/table-merging';
import type { TableTimers } from '../../tables/table-timers';
import * as floorIcons from '../icons';
import type { TableSelection } from '../table-selection';
import { TimerBarComponent } from './timer-bar.component';

useIcons(floorIcons);

/** Above the selected table's dockets: what it is merged with, its guests, its buffet and its timer. */
@Component({
  selector: 'app-table-info-cards',
  imports: [UiModule, TimerBarComponent],
  templateUrl: './info-cards.component.html',
  styleUrl: './cards.scss',
})
export class InfoCardsComponent {
  @Input({ required: true }) tables!: TableSelection;
  @Input({ required: true }) merging!: TableMerging;
  @Input({ required: true }) guests!: TableGuests;
  @Input({ required: true }) timers!: TableTimers;

  protected readonly tableLabel = tableLabel;
  protected readonly fewGuests = [1, 2, 3, 4, 5];

  /**
   * A selected cell with a timervalue wins over the remembered length, so "Stop" shows even when
   * lastValue is 30. Without one, 30 gives "Set 30 min", and 0 or nothing gives "Set Time".
   */
  protected get timerLabel() {
    const { lastValue } = this.timers.tableTimerOptions;
    if (this.tables.floor.selectedGridItem?.timervalue) return 'Stop';
    return lastValue ? `Set ${lastValue} min` : 'Set Time';
  }
}
