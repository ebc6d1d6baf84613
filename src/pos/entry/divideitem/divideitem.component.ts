/*
 * A popover that asks how many units to split off a line and closes with the answer, either a
 * number or 'individual' for all of them. Small counts are buttons that close it at once. Larger
 * ones are typed into a field and go through select, which may ask again first.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { Held } from '#platform';
import type { OrderLine } from '#records';
import type { Division } from '#records/lines';
import { askOnce, Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { CountFieldComponent } from '#ui/count-field';

/**
 * A typed 20 goes through at once, 21 is asked about.
 */
const ASKED_AGAIN_ABOVE = 20;

/** Asks how many units of a line become a line of their own. */
@Component({
  selector: 'app-divideitem',
  imports: [UiModule, CountFieldComponent],
  template: `
    <ion-button color="dark" (click)="closeAction('individual')">Separate All</ion-button>
    <div class="sv-keys">
      @for (count of counts; track count) {
        <button (click)="closeAction(count)">{{ count }}</button>
      }
    </div>
    @if (quantity > 10) {
      <app-count-field placeholder="Custom" [max]="quantity" (chosen)="select($event)" />
    }
  `,
  styles: ':host { display: grid; gap: var(--sv-8); padding: var(--sv-12); }',
})
export class DivideitemComponent {
  declare readonly opensWith: Inputs<DivideitemComponent, 'item'>;
  declare readonly closesWith: { val: Division };

  item!: OrderLine;
  private readonly held = new Held(inject(DestroyRef));

  constructor(
    private readonly dialogs: Dialogs,
    private readonly messages: Messages,
  ) {}

  /** The most that can go while one unit stays. */
  get quantity() {
    return this.item.quantity - 1;
  }

  get counts() {
    // A line of 5 units offers 1 to 4. A line of 12 offers 1 to 9, and the field takes up to 11.
    return Array.from({ length: Math.min(this.quantity, 9) }, (_, at) => at + 1);
  }

  async select(count: number) {
    // If the question is declined, the popover stays open and another count can be chosen.
    if (count <= ASKED_AGAIN_ABOVE || (await this.doublecheck(count))) await this.closeAction(count);
  }

  doublecheck(count: number) {
    const message = `Do you want to separate this item by ${count}`;
    return askOnce(this.held, 'sure', () => this.messages.confirm({ header: 'Are you sure?', message, ok: 'Separate' }));
  }

  closeAction(val: Division) {
    return this.dialogs.close(this, { val });
  }
}
