import { inject } from '@angular/core';
import type { Held, WriteOutcome } from '#platform';
import { askOnce, Messages, type Question, tellFailure, tellIfQueued } from '#ui';

/** What the roster asks the person at the screen, and tells him. */
export class Talk {
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });

  constructor(private readonly held: Held) {}

  /** One question at a time, which goes with the page. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.held, 'question', () => question(this.messages));
  }

  /** Tells when a write has failed, or waits for the connection. */
  async write(whatFailed: string, write: Promise<WriteOutcome | void>) {
    try {
      const outcome = await write;
      if (outcome) tellIfQueued(this.messages, outcome);
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
    }
  }
}
