import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { ByLine, LineState, OrderLine } from '#records';
import { UiModule } from '#ui/controls';
import { lineRows } from './line-rows';

@Component({
  selector: 'app-docket-lines',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './docket-lines.component.html',
  styleUrl: './docket-lines.component.scss',
})
export class DocketLinesComponent {
  readonly lines = input.required<readonly OrderLine[]>();
  readonly states = input<ByLine<LineState>>();
  readonly selectable = input(false);
  readonly countsChoices = input(false);
  readonly showsCategories = input(false);
  /** Without prices, options and memos. */
  readonly bare = input(false);
  readonly tapped = output<OrderLine>();

  protected readonly rows = computed(() => lineRows(this.lines(), this.states(), this.countsChoices()));
  protected readonly stateWords: Partial<Record<number, string>> = { 1: 'Waiting', 2: 'Preparing', 3: 'Ready' };
}
