import { inject } from '@angular/core';
import { Held } from '#platform';
import { askOnce, Messages, type Question, tellFailure, type ToastOptions } from '#ui';

const restoreKinds = { order: 'Completed Order', item: 'Served Item', readyItem: 'Ready Item' };
export type RestoreKind = keyof typeof restoreKinds;

/** What the display asks and tells. */
export class Questions {
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  /** Questions and notices, which go when another page covers this one. */
  readonly heldInView = new Held();

  /** Nothing when the same question is open already. */
  ask<Answer>(name: string, question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.heldInView, name, () => question(this.messages));
  }

  async confirmRestoreItem(kind: RestoreKind) {
    const question = { header: `Restore ${restoreKinds[kind]}`, message: 'Are you sure you want to restore this item?', ok: 'Restore' };
    return !!(await this.ask('restore question', messages => messages.confirm(question)));
  }

  presentToast(message: string, options?: ToastOptions) {
    this.messages.toast(message, options);
  }

  tellFailure(message: string, error: unknown) {
    tellFailure(this.messages, message, error);
  }
}
