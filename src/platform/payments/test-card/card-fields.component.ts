/*
 * Passes what is typed in the card fields to the `TypedCard` it was given, and shows the tidied
 * text in return. The card holds the state, so whoever created it can read the number and
 * complaints without asking this component.
 */
import { Component, Input } from '@angular/core';
import { testCards } from '#records/payment';
import { type CardPart, spacedNumber, type TypedCard } from './typed-card';

/** The card fields of the local drop-in and the local gateway, with the test cards to choose from. */
@Component({ selector: 'app-card-fields', templateUrl: './card-fields.component.html', styleUrl: './card-fields.component.scss' })
export class CardFieldsComponent {
  @Input({ required: true }) card!: TypedCard;

  readonly fields: { part: CardPart; label: string; placeholder: string }[] = [
    { part: 'number', label: 'Card number', placeholder: '1234 5678 9012 3456' },
    { part: 'expiry', label: 'Expiry date', placeholder: 'MM/YY' },
    { part: 'code', label: 'Security code', placeholder: '3 digits' },
  ];
  readonly testCards = Object.values(testCards).map(({ number, does }) => ({ number: spacedNumber(number), does }));

  typed(part: CardPart, input: HTMLInputElement) {
    const shown = this.card.type(part, input.value);
    // Written only when it differs, because setting a value can move the caret. "41111" becomes
    // "4111 1".
    if (shown !== input.value) input.value = shown;
  }
}
