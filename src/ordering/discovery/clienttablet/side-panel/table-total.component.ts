import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';

/** What the guests will be asked for, with the surcharge that is in it. */
@Component({
  selector: 'app-table-total',
  imports: [UiModule],
  template: `
    @if (surcharge()) {
      <small>Venue Surcharge {{ surcharge() | price: 'extra' }}</small>
    }
    <b class="sv-money">Total {{ goods() + surcharge() | price }}</b>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: end;
      margin-inline-start: auto;
    }

    b {
      font-size: var(--sv-xl);
      font-weight: 750;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TableTotalComponent {
  readonly goods = input.required<number>();
  readonly surcharge = input.required<number>();
}
