import { DestroyRef, inject } from '@angular/core';
import { Held } from '#platform';
import { askOnce, Messages, type Question, rich } from '#ui';

/** What the page asks and tells. It ends with the page, as does all that is in `held`. */
export class SmsScreen {
  private readonly messages = inject(Messages);
  readonly held = new Held(inject(DestroyRef));

  /** One question at a time. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.held, 'question', () => question(this.messages));
  }

  tell({ header, text, button = 'OK' }: { header?: string; text: string; button?: string }) {
    return askOnce(this.held, text, () => this.messages.alert({ header, message: rich`<b>${text}</b>`, buttons: [button] }));
  }
}
