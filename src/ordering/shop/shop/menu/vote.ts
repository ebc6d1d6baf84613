import { castVote, votesOf } from '#ordering/cart';
import type { ShopPage } from '../shop.page';

const TOOLTIP_MS = 3400;

/** A shop that takes no orders yet counts who would like it to. */
export class Vote {
  /** The number of votes, once it is known. */
  wannaOrderHere?: number;
  iVoted = false;
  votetooltip = false;

  constructor(private readonly page: ShopPage) {}

  async wannaOrderVote() {
    if (this.iVoted) return;
    // At once, so that a second tap does nothing.
    this.iVoted = true;
    this.iVoted = await castVote(this.page, this.page.key, 'Thank you for your vote');
    if (this.iVoted) await this.wannaOrderCount();
  }

  async wannaOrderCount() {
    const { gv, db, orderVote } = this.page;
    if (!orderVote) return;
    try {
      const votes = await db.list({ collection: votesOf(this.page.key) });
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
