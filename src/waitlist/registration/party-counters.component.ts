/*
 * Lists a counter for each kind of guest the shop asks about and, for families, a tick box for an
 * infant chair. Buttons and box change the given Registration directly, so the parent sees the new
 * counts in its own form and no event is sent. What a count may fall or rise to is left to that
 * form's methods.
 */
import { Component, Input } from '@angular/core';
import type { AgeRange } from '#records';
import { UiModule } from '#ui/controls';
import type { GuestKind, Registration } from './registration';

/**
 * Adults must stay first: shops without the family choice are given the first entry alone. The
 * kiosk page also words its summary of the party from this list, in this order.
 */
export const KINDS: { counted: GuestKind; icon: string; one: string; many: string }[] = [
  { counted: 'adults', icon: 'custom-adult', one: 'Adult', many: 'Adults' },
  { counted: 'childs', icon: 'custom-child', one: 'Child', many: 'Children' },
  { counted: 'infants', icon: 'custom-infant', one: 'Infant', many: 'Infants' },
];

/** The second step: who has come. */
@Component({
  selector: 'app-party-counters',
  imports: [UiModule],
  template: `
    @for (kind of kinds; track kind.counted) {
      <div class="kind">
        <ion-icon aria-hidden="true" [name]="kind.icon" />
        <div class="name">
          {{ plurals && form[kind.counted] !== 1 ? kind.many : kind.one }}
          @if (ages[kind.counted]; as band) {
            <div class="sv-help">{{ band.start }} ― {{ band.end }} yo</div>
          }
        </div>
        <div class="sv-step">
          <ion-button color="medium" [attr.aria-label]="'Fewer ' + kind.many" (click)="form.onSelectedMinus(kind.counted)">
            <ion-icon slot="icon-only" name="remove" />
          </ion-button>
          <b aria-live="polite">{{ form[kind.counted] }}</b>
          <ion-button color="dark" [attr.aria-label]="'More ' + kind.many" (click)="form.onSelectedPlus(kind.counted)">
            <ion-icon slot="icon-only" name="add" />
          </ion-button>
        </div>
      </div>
    }
    @if (offersChair && customerType === 'family') {
      <ion-checkbox labelPlacement="end" justify="start" [(ngModel)]="form.infantChair">
        {{ plurals && form.infants > 1 ? 'I need infant chairs' : 'I need an infant chair' }}
      </ion-checkbox>
    }
  `,
  styles: `
    .kind {
      display: flex;
      align-items: center;
      gap: var(--sv-12);
      padding-block: var(--sv-12);
      border-bottom: 1px solid var(--sv-line);
      > ion-icon {
        font-size: var(--sv-2xl);
      }
    }
    .name {
      flex: 1;
      font-size: var(--sv-l);
      font-weight: 650;
    }
    ion-checkbox {
      margin-top: var(--sv-12);
      padding-block: var(--sv-12);
    }
  `,
})
export class PartyCountersComponent {
  /**
   * Shared with the parent and changed in place. A parent that starts over with a new Registration
   * has to pass it on here.
   */
  @Input({ required: true }) form!: Registration;
  @Input({ required: true }) customerType = '';
  /**
   * Has no effect unless the customer type is family.
   */
  @Input() offersChair = true;
  /**
   * A kind that is missing or null shows no ages.
   */
  @Input() ages: Partial<Record<GuestKind, AgeRange | null>> = {};
  /** The words follow the counts. */
  @Input() plurals = false;

  protected get kinds() {
    // A shop may have left its setup before this choice.
    return this.customerType === 'family' ? KINDS : KINDS.slice(0, 1);
  }
}
