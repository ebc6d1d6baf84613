import { Directive, input, output } from '@angular/core';
import type { Docket } from '#pos/orders';
import type { CardAction } from '../list/card-actions';
import type { CardSetting } from './card-rules';

/** The card and each of its regions: an order comes in, and what staff want done with it goes out. */
@Directive()
export abstract class CardPart {
  readonly docket = input.required<Docket>();
  readonly setting = input.required<CardSetting>();
  readonly act = output<CardAction>();

  protected ask(...action: CardAction) {
    this.act.emit(action);
  }
}
