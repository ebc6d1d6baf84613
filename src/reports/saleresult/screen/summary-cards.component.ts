/*
 * Turns a report and a few switches into the list of cards that the template draws. The values are
 * computed signals, so they follow the inputs without any call, and taps go back to the parent as
 * outputs.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { dayCashOf } from '../../cash/day-cash';
import type { Report } from '../report';
import { DRAWER, type RowAction, summaryCards } from '../rules/summary';

/** The cards beside the chart, each a cell of the page's grid. Without a report it shows their shapes. */
@Component({
  selector: 'app-summary-cards',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './summary-cards.component.html',
  styleUrl: './summary-cards.component.scss',
})
export class SummaryCardsComponent {
  readonly report = input<Report>();
  readonly isDay = input.required<boolean>();
  readonly isToday = input.required<boolean>();
  readonly isDeveloper = input.required<boolean>();
  readonly cashinfoOpen = input.required<boolean>();
  readonly cashinoutToggle = input.required<boolean>();
  readonly tapped = output<{ action: RowAction; event: Event }>();
  readonly cashup = output<'cashierin' | 'cashierout'>();

  protected readonly DRAWER = DRAWER;
  /**
   * Without a report it is worked out from an empty list, so it needs no check for undefined.
   */
  protected readonly cash = computed(() => dayCashOf(this.report()?.cashEntries ?? []));
  /**
   * The cash drawer goes in only for a single day; other periods pass undefined in its place. No
   * figures give an empty list.
   */
  protected readonly cards = computed(() => {
    const figures = this.report()?.figures;
    const drawer = { cash: this.cash(), cashinfoOpen: this.cashinfoOpen(), cashinoutToggle: this.cashinoutToggle() };
    return figures ? summaryCards(figures, this.isDay() ? drawer : undefined, this.isDeveloper()) : [];
  });
}
