/*
 * Holds one shop's reviews in memory for display and puts each reader's or administrator's action
 * through the store. Reads replace the array but reuse the entry objects already in it, so edit
 * state and an open menu survive a reload. Writes run inside `saving`, which turns an exception
 * into a message; the entry on screen is touched only after the store has answered. An undefined
 * answer means the stored posting is gone, and then the entry stays as it was.
 */
import { isEditable } from '#records/review';
import { modal, tellFailure, whileShown } from '#ui';
import type { ShopState } from '../shop/shop-state';
import { type Posting, postingOf, replyEntry, type ReviewEntry, reviewEntry } from './review-entry';
import type { ReviewStore } from './review-store';

const photosModal = modal(() => import('./imagepopup/imagepopup.page').then(m => m.ImagepopupPage), {
  cssClass: 'fulltransparent fullcover_modal max_height',
  htmlAttributes: { 'aria-label': 'Photos' },
});

const PAGE_SIZE = 10;
/** Only administrators are offered blocking. */
const BLOCKER = 'admin';

/** One shop's reviews, and all that people do with them. An entry changes only after its write. */
export class ReviewList {
  shopFeedbackArr: ReviewEntry[] = [];
  loadreviewcount = PAGE_SIZE;
  checkedreviewmore = false;
  getreviewloading = false;
  /** The last load failed. */
  unreadable = false;

  /**
   * A single slot, so opening one menu closes whichever was open before, on the same entry or
   * another.
   */
  private openMenu?: { entry: ReviewEntry; kind: Posting };

  constructor(
    readonly shop: ShopState,
    private readonly store: ReviewStore,
  ) {}

  get uid() {
    return this.shop.gv.user?.uid;
  }

  /**
   * A manager may reply in any case; an administrator needs to be a member as well.
   */
  get mayReply() {
    const { manager, admin, member } = this.shop.viewer;
    return manager || (admin && member);
  }

  // Loading

  /** Reads from the newest on. Entries that are listed stay as they are, with whatever is being typed into them. */
  async getReview(count = this.loadreviewcount) {
    // A call during a running load is dropped, not queued, so its larger count is lost too.
    if (this.getreviewloading) return;
    this.getreviewloading = true;
    try {
      const documents = await this.store.newest(this.shop.key, count);
      const listed = new Map(this.shopFeedbackArr.map(entry => [entry.reviewkey, entry]));
      // The rating filter runs after the limit: of 10 documents read, 3 without a rating leave 7
      // entries. A reused entry also keeps its old text, even if the stored review has changed
      // since.
      this.shopFeedbackArr = documents.filter(({ data }) => data.shopRating).map(doc => listed.get(doc.id) ?? reviewEntry(doc, new Date()));
      // Kept only after a successful read. If going from 10 to 20 fails, the next attempt asks for
      // 20 again, not 30.
      this.loadreviewcount = count;
      this.unreadable = false;
    } catch (error) {
      console.warn('The reviews stay as they are listed.', error);
      this.unreadable = true;
    }
    // Reached after a failure too, because the catch does not rethrow; otherwise no later load
    // could start.
    this.getreviewloading = false;
  }

  async loadmore() {
    this.checkedreviewmore = true;
    // Reads the whole list again from the newest on, 20 documents after the first 10, rather than
    // only the next page.
    await this.getReview(this.loadreviewcount + PAGE_SIZE);
    if (this.unreadable) this.shop.presentToast('The reviews did not load. Check the connection.');
  }

  // Action menus

  isMenuOpen(entry: ReviewEntry, kind: Posting) {
    // Compares the entry by identity, which works across reloads because `getReview` keeps listed
    // objects.
    return this.openMenu?.entry === entry && this.openMenu.kind === kind;
  }

  feedbackmore(entry: ReviewEntry) {
    this.toggleMenu(entry, 'review');
  }

  replymore(entry: ReviewEntry) {
    this.toggleMenu(entry, 'reply');
  }

  // Writing

  editreview(entry: ReviewEntry) {
    this.openMenu = undefined;
    if (isEditable(entry.shopFeedbackDate, new Date())) entry.editmodeToggle = true;
    else this.shop.presentToast('You cannot edit the review after 2 weeks since you posted');
  }

  doneeditreview(entry: ReviewEntry, text: string) {
    return this.saving(async () => {
      // When the review no longer exists, the editor stays open with the typed text and no success
      // is announced.
      if (!(await this.store.rewrite(entry.reviewkey, text, new Date()))) return;
      entry.shopReview = text;
      entry.editmodeToggle = false;
      this.shop.presentToast('Your review has been updated');
    });
  }

  editreply({ shopReply }: ReviewEntry) {
    this.openMenu = undefined;
    if (isEditable(shopReply.createdDate, new Date())) shopReply.showTrigger = false;
    else this.shop.presentToast('You cannot edit the comment after 2 weeks since you replied.');
  }

  async submitreply(entry: ReviewEntry, comment: string) {
    const { uid } = this;
    const reply = entry.shopReply;
    // Stops signed-out users, blank comments and a second tap while the first write is still
    // running.
    if (!uid || !comment.trim() || reply.loading) return;
    reply.loading = true;
    await this.saving(async () => {
      await this.store.reply(entry.reviewkey, comment, uid);
      const now = new Date();
      // Fields such as reports and a block are carried over, matching the store, which writes only
      // the comment, its author and its date. The date here is the device's; the stored one is the
      // server's.
      entry.shopReply = replyEntry({ ...reply, comment, createdDate: now }, now);
      this.openMenu = undefined;
    });
    // Runs after a failed write as well, since `saving` swallows the error, so the reply can be
    // sent again.
    reply.loading = false;
  }

  // Moderation

  reportreview(entry: ReviewEntry) {
    return this.report(entry, 'review');
  }

  reportreply(entry: ReviewEntry) {
    return this.report(entry, 'reply');
  }

  /** Does what its button said, even if another administrator has done so meanwhile. */
  blockcontent(entry: ReviewEntry, kind: Posting) {
    const posting = postingOf(entry, kind);
    // Fixed before the write starts. If two administrators both see an open posting, both write
    // 'admin', and the second does not undo the first.
    const disabled = posting.disabled ? false : BLOCKER;
    this.openMenu = undefined;
    return this.saving(async () => {
      if (await this.store.block(entry.reviewkey, kind, disabled)) posting.disabled = disabled;
    });
  }

  async removereply(kind: Posting, entry: ReviewEntry) {
    const { messages, held } = this.shop;
    const question = messages.confirm({
      header: `Remove this ${kind}?`,
      message: 'Deleted content cannot be recovered.',
      ok: 'Confirm',
    });
    if (!(await whileShown(held, 'reviewRemoval', question))) return;
    this.openMenu = undefined;
    await this.saving(() => (kind === 'review' ? this.removeReview(entry) : this.removeReply(entry)));
  }

  openimagepopup(feedback: ReviewEntry, imgindex: number) {
    void this.shop.dialogs.open(this.shop.held, photosModal, { feedback, imgindex });
  }

  private toggleMenu(entry: ReviewEntry, kind: Posting) {
    this.openMenu = this.isMenuOpen(entry, kind) ? undefined : { entry, kind };
  }

  private async report(entry: ReviewEntry, kind: Posting) {
    const { uid } = this;
    if (!uid) return;
    this.openMenu = undefined;
    await this.saving(async () => {
      const before = await this.store.report(entry.reviewkey, kind, uid);
      // An empty array is truthy, so the first report of a posting passes; only undefined stops
      // here.
      if (!before) return;
      // `before` was read ahead of the write, so the user is added by hand. The set keeps a
      // repeated report from listing the same user twice.
      postingOf(entry, kind).report = [...new Set([...before, uid])];
      this.shop.presentToast(before.includes(uid) ? 'You have reported already.' : 'Thank you for the report. It will be reviewed soon.');
    });
  }

  private async removeReview(entry: ReviewEntry) {
    const { shop } = this;
    const reviews = await this.store.remove(entry.reviewkey, shop.key);
    this.shopFeedbackArr = this.shopFeedbackArr.filter(listed => listed !== entry);
    // The transaction's own result is used, so the summary matches the deletion without reading
    // the shop again.
    if (shop.shopdata) shop.shopdata.reviews = reviews;
    // Removing the last listed entry may leave older reviews unlisted, so the same number is read
    // again.
    if (!this.shopFeedbackArr.length && shop.facts.maxreviewcount) await this.getReview();
  }

  private async removeReply(entry: ReviewEntry) {
    await this.store.removeReply(entry.reviewkey);
    entry.shopReply = replyEntry(null, new Date());
  }

  /**
   * Resolves even when the change fails, so callers continue after it and must not take its return
   * as success.
   */
  private async saving(change: () => Promise<void>) {
    try {
      await change();
    } catch (error) {
      tellFailure(this.shop.messages, 'The change was not saved.', error);
    }
  }
}
