import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { DeliveryJob } from '#records';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { Checks } from '../rules/cross-check';
import type { DriverEntry } from '../rules/earnings';
import { driverRow } from '../rules/rows';
import { PayoutRowComponent } from './payout-row.component';

/** What a driver has earned in a period. */
@Component({
  selector: 'app-driver-card',
  imports: [UiModule, DollarsPipe, PayoutRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <section class="sv-card" [attr.aria-label]="entry().drivername">
      <header>
        <span><ion-icon name="car" /></span>
        <h3>{{ entry().drivername }}</h3>
      </header>
      <div class="head">
        <div>
          <p>Period: {{ period() }}</p>
          <p>{{ rows().length }} Served</p>
        </div>
        <b class="sv-money">Total: {{ entry().total | dollars }}</b>
      </div>
      @for (row of rows(); track row.source) {
        <app-payout-row
          [row]="row"
          [checked]="checks().get(row.source)"
          [showsDetails]="showsDetails()"
          (tapped)="check.emit(row.source)"
        />
      }
    </section>
  `,
  styleUrl: './_card.scss',
})
export class DriverCardComponent {
  readonly entry = input.required<DriverEntry>();
  readonly period = input.required<string>();
  readonly showsTimes = input.required<boolean>();
  readonly showsDetails = input.required<boolean>();
  readonly checks = input.required<Checks>();
  readonly check = output<DeliveryJob>();

  protected readonly rows = computed(() => this.entry().results.map(job => driverRow(job, this.showsTimes())));
}
