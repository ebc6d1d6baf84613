import { inject } from '@angular/core';
import { castVote, votesOf } from '#ordering/cart';
import { Database } from '#platform';
import type { ShopState } from '../shop-state';

const TOOLTIP_MS = 3400;

/** A shop that takes no orders yet counts who would like it to. */
export class Vote {
  private readonly db = inject(Database);
  /** The number of votes, once it is known. */
  wannaOrderHere?: number;
  iVoted = false;
  votetooltip = false;

  constructor(private readonly shop: ShopState) {}

  async wannaOrderVote() {
    const { gv, messages, key } = this.shop;
    if (this.iVoted) return;
    // At once, so that a second tap does nothing.
    this.iVoted = true;
    this.iVoted = await castVote({ gv, messages, db: this.db }, key, 'Thank you for your vote');
    if (this.iVoted) await this.wannaOrderCount();
  }

  async wannaOrderCount() {
    const { gv, key, facts } = this.shop;
    if (!facts.orderVote) return;
    try {
      const votes = await this.db.list({ collection: votesOf(key) });
      this.iVoted ||= votes.some(({ id }) => id === gv.user?.uid || id === gv.tid);
      this.wannaOrderHere = votes.filter(({ data }) => data.vote).length;
    } catch (error) {
      console.warn('The votes were not counted.', error);
    }
  }

  whatisWannaOrder() {
    if (this.votetooltip) return;
    this.votetooltip = true;
    setTimeout(() => (this.votetooltip = false), TOOLTIP_MS);
  }
}
