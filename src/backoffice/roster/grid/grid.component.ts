/*
 * Lays out the roster grid from a ready-made `Grid` and a set of flags passed in by the parent. A
 * `day` below zero means the whole week, and that one input decides which columns are shown and
 * whether totals appear. The view is OnPush and fed by signals, so the parent has to pass a new
 * `Grid` for a change to show.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PricePipe } from '#ui';
import type { RosterSettings } from '../settings';
import type { Shifts } from '../shifts';
import type { WeekDates } from '../week-dates';
import type { WorkedHours } from '../worked-hours';
import type { Grid } from './grid';

const ROLES = {
  owner: { label: 'Owner', icon: 'diamond' },
  manager: { label: 'Manager', icon: 'ribbon' },
  staff: { label: 'Staff', icon: 'person' },
};

/** A row for each member, a column for each day, and the week's totals. */
@Component({
  selector: 'app-roster-grid',
  imports: [IonIcon, PricePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './grid.component.html',
  styleUrl: './grid.component.scss',
  host: { '[class.week]': 'isWeek()', '[class.exporting]': 'exporting()', '[class.awaited]': 'grid().awaited' },
})
export class RosterGridComponent {
  readonly grid = input.required<Grid>();
  /** The one column that is shown, or -1 for the week. */
  readonly day = input(-1);
  readonly plans = input(false);
  readonly showsRoles = input(false);
  readonly showsWorked = input(false);
  readonly showsEarnings = input(false);
  readonly showsDayTotals = input(false);
  readonly exporting = input(false);

  // What is shown comes as data; these are here for their operations.
  readonly dates = input.required<WeekDates>();
  readonly shifts = input.required<Shifts>();
  readonly workedHours = input.required<WorkedHours>();
  readonly settings = input.required<RosterSettings>();

  protected readonly roles = ROLES;
  protected readonly isWeek = computed(() => this.day() < 0);
  /**
   * Positions in the week's columns, not weekdays.
   */
  protected readonly shown = computed(() => (this.isWeek() ? [0, 1, 2, 3, 4, 5, 6] : [this.day()]));
  /**
   * One total column belongs to the week view in any case; worked time and earnings add one each.
   */
  protected readonly totalColumns = computed(() => (this.isWeek() ? 1 + Number(this.showsWorked()) + Number(this.showsEarnings()) : 0));
  /**
   * With all flags on, a week gives 1 + 1 + 7 + 3 = 12; a single day without roles gives 0 + 1 + 1
   * + 0 = 2.
   */
  protected readonly width = computed(() => Number(this.showsRoles()) + 1 + this.shown().length + this.totalColumns());
}
