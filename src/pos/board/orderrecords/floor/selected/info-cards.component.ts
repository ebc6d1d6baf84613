import { Component, input } from '@angular/core';
import { tableLabel } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import * as floorIcons from '../icons';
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
  readonly board = input.required<Board>();

  protected readonly tableLabel = tableLabel;
  protected readonly fewGuests = [1, 2, 3, 4, 5];

  protected get timerLabel() {
    const { selectedGridItem, tableTimerOptions } = this.board();
    if (selectedGridItem?.timervalue) return 'Stop';
    return tableTimerOptions.lastValue ? `Set ${tableTimerOptions.lastValue} min` : 'Set Time';
  }
}
