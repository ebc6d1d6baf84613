/*
 * Plays the card gateway on the device: draws the test card fields and makes a source from what
 * was typed, without a network call. The `TypedCard` is shared by the drawn fields, which write to
 * it, and by `sourceOf`, which reads it.
 */
import type { Injector } from '@angular/core';
import { randomKey } from '#records';
import { testCardOf } from '#records/payment';
import { draw } from '../draw';
import { CardFieldsComponent } from '../test-card/card-fields.component';
import { TypedCard } from '../test-card/typed-card';
import type { CardEntry } from './card-gateway';

export function localCardField(injector: Injector, selector: string, complain: (message?: string) => void): CardEntry {
  // The callback may name `card` before it is assigned, because the constructor does not call it.
  const card: TypedCard = new TypedCard(() => complain(card.complaint));
  return { createSource: () => sourceOf(card), destroy: draw(injector, CardFieldsComponent, selector, { card }) };
}

/** The source's id names the test card, for whatever charges it later. The card that stays pending gets no answer. */
async function sourceOf(card: TypedCard): ReturnType<CardEntry['createSource']> {
  // Must come before `complaint` is read, which passes over fields not yet visited.
  card.check();
  const testCard = testCardOf(card.number);
  const message = card.complaint ?? (testCard === 'refused' ? 'Your card was declined.' : undefined);
  if (message) return { error: { message } };
  if (testCard === 'pending') return new Promise(() => undefined);

  const { month, year } = card.expiry;
  return {
    source: {
      id: `src_${testCard}_${randomKey()}`,
      card: { brand: 'Visa', last4: card.number.slice(-4), exp_month: Number(month), exp_year: Number(year) },
    },
  };
}
