import { inject, Injectable } from '@angular/core';
import { ManagementLock } from '#app/management-lock';
import { Held } from '#platform';
import { type AlertOptions, askOnce, type FormField, Messages, type Question } from '#ui';

/** What the hub asks and tells. */
@Injectable()
export class Questions {
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  /** Its alerts and dialogs, and what they wait for. They go when the page is left, or the shop is another. */
  readonly heldInView = new Held();
  readonly lock = new ManagementLock(this.heldInView);

  /** One question at a time: `await questions.ask(messages => messages.choose({ … }))`. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.heldInView, 'question', () => question(this.messages));
  }

  /** The texts entered under the fields' names, or nothing after "Cancel". */
  async askValues<Name extends string>({ ok, ...alert }: AlertOptions & { fields: Record<Name, FormField>; ok: string }) {
    return (await this.ask(messages => messages.form({ ...alert, buttons: ['Cancel', ok] })))?.values;
  }

  presentToast(message: string, duration?: number) {
    this.messages.toast(message, { duration });
  }
}
