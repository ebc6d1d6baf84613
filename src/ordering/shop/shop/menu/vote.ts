import type { ShopPage } from '../shop.page';

const TOOLTIP_MS = 3400;

/** A shop that takes no orders yet counts who would like it to. */
export class Vote {
  /** The number of votes, once it is known. */
  wannaOrderHere?: number;
  iVoted = false;
  votetooltip = false;

  constructor(private readonly page: ShopPage) {}

  private get collection() {
    return `list/${this.page.key}/wannaOrderHere`;
  }

  async wannaOrderVote() {
    const { gv, db } = this.page;
    const voter = gv.user?.uid ?? gv.tid;
    if (!voter) return this.page.presentToast('Sorry, Please try later');
    if (this.iVoted) return;
    this.iVoted = true;
    try {
      await db.merge(`${this.collection}/${voter}`, { vote: Date.now() });
    } catch (error) {
      console.warn('The vote was not stored.', error);
      this.iVoted = false;
      return this.page.presentToast('Sorry, Please try later');
    }
    this.page.presentToast('Thank you for your vote');
    await this.wannaOrderCount();
  }

  async wannaOrderCount() {
    const { gv, db, orderVote } = this.page;
    if (!orderVote) return;
    try {
      const votes = await db.list<{ vote?: number }>({ collection: this.collection });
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
