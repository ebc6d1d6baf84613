import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { Doc, Held, WriteOutcome } from '#platform';
import type { RosterOptions, Shop } from '#records';
import { dayIn } from '#records/roster';
import { askOnce, Messages, type Question, tellFailure, tellIfQueued } from '#ui';
import { viewerOf } from './rules/viewer';

/** The shop whose roster it is, and the person at the screen: what he may do in it, is asked and is told. */
export class RosterSession {
  private readonly gv = inject(GlobalVarService);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });

  shopkey = '';
  shopdata: Shop = {};
  viewer = viewerOf(undefined, {});

  constructor(readonly held: Held) {}

  get today() {
    return dayIn(this.shopdata, new Date());
  }

  get roster_options(): RosterOptions {
    return this.shopdata.roster_options ?? {};
  }

  /** Others get only their own records. */
  get readsAll() {
    return this.viewer.managable || !!this.roster_options.memberCheckOtherShift;
  }

  follow({ id, data }: Doc<Shop>) {
    this.shopkey = id;
    this.shopdata = data;
    this.viewer = viewerOf(this.gv.user, data);
  }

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
