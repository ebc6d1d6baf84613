import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShiftEntry } from '#records/roster';
import { PricePipe } from '#ui';
import type { RosterMember } from '../rules/members';
import type { ListedRecord } from '../rules/week';
import type { Grid, GridColumn } from './grid';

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

  readonly switchView = output();
  readonly dayTapped = output<GridColumn>();
  readonly roleTapped = output<RosterMember>();
  readonly wageTapped = output<RosterMember>();
  readonly cellTapped = output<{ member: RosterMember; date: Date }>();
  readonly shiftTapped = output<{ record: ListedRecord; shift: ShiftEntry }>();
  readonly workTapped = output<{ record: ListedRecord; member: RosterMember; date: Date }>();

  protected readonly roles = ROLES;
  protected readonly isWeek = computed(() => this.day() < 0);
  protected readonly shown = computed(() => (this.isWeek() ? [0, 1, 2, 3, 4, 5, 6] : [this.day()]));
  protected readonly totalColumns = computed(() => (this.isWeek() ? 1 + Number(this.showsWorked()) + Number(this.showsEarnings()) : 0));
  protected readonly width = computed(() => Number(this.showsRoles()) + 1 + this.shown().length + this.totalColumns());
}
