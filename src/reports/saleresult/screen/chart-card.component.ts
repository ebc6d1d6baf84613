/*
 * Prepares one set of sales figures for the card: the net total, the bars of the chart and the
 * payment rows. All three come from a single computed value, so they always belong to the same
 * figures and view. The card changes nothing itself; the choice of view and the wish to retry go
 * out as events.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { SalesFigures } from '#records';
import { netSales } from '#records/figures';
import { UiModule } from '#ui/controls';
import { barsOf } from '../rules/chart';
import type { ViewType } from '../rules/dates';
import { dollarsOrZero, paymentRows } from '../rules/summary';
import { BarChartComponent } from './bar-chart.component';

/** The choice of view, the total, and the chart. Without figures it is loading, or has failed to. */
@Component({
  selector: 'app-chart-card',
  imports: [UiModule, BarChartComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card' },
  templateUrl: './chart-card.component.html',
  styleUrl: './chart-card.component.scss',
})
export class ChartCardComponent {
  readonly viewtype = input.required<ViewType>();
  readonly figures = input<SalesFigures>();
  readonly previous = input<(number | null)[]>();
  readonly loading = input.required<boolean>();
  readonly viewChanged = output<ViewType>();
  readonly viewTapped = output<ViewType>();
  readonly retry = output();

  protected readonly views: { value: ViewType; label: string }[] = [
    { value: 'daily', label: 'Daily' },
    { value: 'weekly', label: 'Weekly' },
    { value: 'monthly', label: 'Monthly' },
  ];
  /**
   * Undefined as long as there are no figures, which sets that state apart from a day without
   * sales, where the object exists and dollarsOrZero supplies the total.
   */
  protected readonly shown = computed(() => {
    const figures = this.figures();
    return (
      figures && {
        total: dollarsOrZero(netSales(figures)),
        bars: barsOf(figures, this.viewtype(), this.previous()),
        strip: paymentRows(figures),
      }
    );
  });
}
