/*
 * Collects stars, text, photos and a tip for the shop and the driver, and sends them as one
 * submission. `getdata` first works out which party is already rated and fills in its stored
 * review. On submission, `opinionOf` gathers each unrated party's entries, `meansTip` asks about a
 * large tip, and the store then saves the reviews before it charges the tips that belong to them.
 * Photos are uploaded as soon as they are picked, so the page must delete them again if no review
 * comes to show them; `wasSent` and `isGone` decide that.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { camera } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { ImageUploadService } from '#app/image-upload';
import { Database, errorCode, Held } from '#platform';
import { type ImagePair, moneyText, type StoredTip } from '#records';
import { noTip, reviewPath } from '#records/review';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { type FilePicker, takeFiles } from '#ui/editing';
import { chosenTip, isUnpaid, type Tipped, type RatedOrder, tipAfterTap } from './feedback';
import { FeedbackStore, type Opinion } from './feedback-store';
import { OpinionComponent } from './opinion.component';
import { TipChoicesComponent } from './tip-choices.component';

useIcons({ camera });

/** Where a customer rates a finished order and adds tips: first for the shop, then for its driver. */
@Component({
  selector: 'app-tips',
  imports: [UiModule, OpinionComponent, TipChoicesComponent],
  templateUrl: './tips.page.html',
  styleUrl: './tips.page.scss',
})
export class TipsPage implements OnInit, OnDestroy {
  /**
   * `declare` gives types only: no field exists at run time.
   */
  declare readonly opensWith: Inputs<TipsPage, 'order'>;
  /** `reload`: a review was sent. */
  declare readonly closesWith: { reload: boolean };

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly store = inject(FeedbackStore);
  private readonly imgupload = inject(ImageUploadService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  order!: RatedOrder;
  slide: Tipped = 'shop';
  shopRating = 5;
  driverRating = 5;
  shopReview = '';
  driverReview = '';
  /**
   * Both parties start from the same `noTip` object, so a tip is replaced as a whole and not
   * changed in place.
   */
  shopTip = noTip;
  driverTip = noTip;
  /** The customer's own amounts, as typed. */
  shopTipMyself = '';
  driverTipMyself = '';
  /** The party's review is stored, and can only be looked at. */
  ratedShop = false;
  ratedDriver = false;
  loadingShop = true;
  loadingDriver = true;
  /** It is stored, but could not be read. */
  readonly unreadable = { shop: false, driver: false };
  photos: ImagePair[] = [];
  imgUploading = false;
  /** A submission or a charge is under way. */
  loadingDone = false;
  /** As order and delivery hold them. */
  storedTips: Partial<Record<Tipped, StoredTip>> = {};

  protected readonly isUnpaid = isUnpaid;
  private readonly held = new Held();
  /**
   * Made once for the page, not for each try. If an answer was lost, the next try sends the same
   * keys, and the store recognises the review as this page's own.
   */
  private readonly keys: Record<Tipped, string> = { shop: this.db.newId(), driver: this.db.newId() };
  /** A review that shows the photos may be stored, even where its answer was lost. */
  private wasSent = false;
  /**
   * Tells an upload that ends after the page was closed that its photos have no owner.
   */
  private isGone = false;

  get assignedDriver() {
    return this.order.deliveryinfo?.delivery;
  }

  /** They are taken from the card that paid the order. */
  protected get takesTips() {
    return this.order.orderinfo.paid === 'app-paid';
  }

  ngOnInit() {
    void this.getdata();
  }

  ngOnDestroy() {
    this.isGone = true;
    this.held.releaseAll();
    // Once the shop is rated, `photos` are those of the stored review and must stay.
    if (!this.ratedShop) this.removeAllimage();
  }

  async getdata() {
    const { orderinfo, deliveryinfo } = this.order;
    this.storedTips = { shop: orderinfo.shoptip, driver: deliveryinfo?.drivertip };
    // An order that names a review takes no second one, whatever has become of it.
    this.ratedShop = this.loadingShop = !!orderinfo.shopreviewkey;
    this.ratedDriver = this.loadingDriver = !!orderinfo.driverreviewkey;
    // `lookUp` turns a failed read into `unreadable` and does not reject, so both loading flags
    // are cleared in the end.
    await Promise.all([
      this.lookUp('shop', orderinfo.shopreviewkey).then(() => (this.loadingShop = false)),
      this.lookUp('driver', orderinfo.driverreviewkey).then(() => (this.loadingDriver = false)),
    ]);
  }

  rateStart(stars: number) {
    if (!this.ratedShop) this.shopRating = stars;
  }

  driverRatingChange(stars: number) {
    if (!this.ratedDriver) this.driverRating = stars;
  }

  /**
   * Ignored for a rated party. Tapping a share of type 3 twice ends at `noTip`; tapping the own
   * amount twice keeps it chosen.
   */
  selectTip(party: Tipped, type: number, amount: number | null = null) {
    if (!this.isRated(party)) this[`${party}Tip`] = tipAfterTap(this[`${party}Tip`], type, amount);
  }

  skip() {
    // A missing own amount keeps the customer on the shop's slide. A shop that is already rated
    // gives undefined and lets him pass.
    if (this.opinionOf('shop') !== 'incomplete') this.slide = 'driver';
  }

  // Photos

  async htmlupload(picker: FilePicker) {
    // Blocks `submit`, which would otherwise store the review without the photos still on their
    // way.
    this.imgUploading = true;
    // Without a shop's key: they are the customer's own, also when he works for one.
    this.photos = [...this.photos, ...(await this.imgupload.uploadInTurn(takeFiles(picker), 'reviewimg', '', this.messages))];
    this.imgUploading = false;
    if (this.isGone) this.removeAllimage();
  }

  async removeimg(photo: ImagePair) {
    const ask = () => this.messages.confirm({ message: 'Would you like to delete this image?', ok: 'Confirm' });
    if (this.ratedShop || !(await askOnce(this.held, 'photo', ask))) return;
    // Matches by identity, so the template has to pass the very object from `photos`.
    this.photos = this.photos.filter(other => other !== photo);
    this.imgupload.delete(photo.img.path, photo.imgthumb.path);
  }

  removeAllimage() {
    // Files that a stored review may show are kept, but the list is emptied in either case, so a
    // second call deletes nothing twice.
    if (!this.wasSent) for (const { img, imgthumb } of this.photos) this.imgupload.delete(img.path, imgthumb.path);
    this.photos = [];
  }

  // Sending and closing

  submitShop() {
    return this.submit(this.opinionOf('shop'), undefined);
  }

  submitDriver() {
    // Both opinions are taken before anything is sent, so a missing amount for either party holds
    // back both.
    return this.submit(this.opinionOf('shop'), this.opinionOf('driver'));
  }

  async tippayretry(party: Tipped) {
    const tip = this.storedTips[party];
    if (!tip || this.loadingDone) return;
    this.loadingDone = true;
    // The computed key replaces one of the zeros: a retry for the shop with 5 dollars asks for
    // shop 5 and driver 0. `tipconfirm` answers false instead of throwing, so the flag below is
    // always reset.
    const paid = await this.store.tipconfirm(this.order, { shop: 0, driver: 0, [party]: tip.amount });
    this.storedTips = { ...this.storedTips, [party]: { ...tip, paid } };
    this.loadingDone = false;
    this.messages.toast(paid ? 'Payment success.' : 'Payment failed.');
  }

  async closeCheck() {
    if (this.ratedShop || !this.photos.length) return this.close(false);
    const ask = () => this.messages.confirm({ header: 'Lost changes', message: 'Unsaved changes will be lost.', ok: 'Confirm' });
    if (!(await askOnce(this.held, 'close', ask))) return;
    // Emptied before closing, so `ngOnDestroy` finds no photos left to delete.
    this.removeAllimage();
    await this.dialogs.close(this);
  }

  close(reload: boolean) {
    return this.dialogs.close(this, { reload });
  }

  private isRated(party: Tipped) {
    return party === 'shop' ? this.ratedShop : this.ratedDriver;
  }

  private async lookUp(party: Tipped, reviewkey: string | null | undefined) {
    if (!reviewkey) return;
    const review = await this.db.current(reviewPath(reviewkey)).catch(() => undefined);
    // True for a read that failed as well as for a review that no longer exists. The party stays
    // rated in both cases.
    this.unreadable[party] = !review;
    if (!review) return;
    this[`${party}Rating`] = review[`${party}Rating`] ?? this[`${party}Rating`];
    this[`${party}Review`] = review[`${party}Review`] ?? '';
    this[`${party}Tip`] = review[`${party}Tip`] ?? noTip;
    // The thumbnails set the count. Two thumbnails with only one full image give a second pair
    // that uses its thumbnail for both.
    if (party === 'shop')
      this.photos = (review.shopImgthumb ?? []).map((imgthumb, at) => ({ img: review.shopImg?.[at] ?? imgthumb, imgthumb }));
  }

  /** Nothing for a party that is rated already. The customer is told what is missing. */
  private opinionOf(party: Tipped): Opinion | 'incomplete' | undefined {
    // Undefined means nothing to send, while "incomplete" stops the whole submission; callers must
    // keep the two apart.
    if (this.isRated(party)) return undefined;
    const tip = chosenTip(this[`${party}Tip`], this[`${party}TipMyself`]);
    if (tip) return { rating: this[`${party}Rating`], review: this[`${party}Review`], tip };
    this.messages.toast(party === 'shop' ? 'Please enter tip amount for the restaurant' : 'Please enter tip amount for the driver');
    return 'incomplete';
  }

  /** "350" is soon typed for "3.50", and no button gives a tip back. */
  private async meansTip(amount: number) {
    // A tip equal to the total passes without a question, and so does no tip, which counts as 0.
    if (amount <= this.order.orderinfo.ordertotal) return true;
    const question = { header: `Tip ${moneyText(amount)}?`, message: 'It cannot be refunded.', cancel: 'No', ok: 'Yes' };
    return !!(await askOnce(this.held, 'tip', () => this.messages.confirm(question)));
  }

  private async submit(shop: Opinion | 'incomplete' | undefined, driver: Opinion | 'incomplete' | undefined) {
    const author = this.gv.user;
    if (!author || shop === 'incomplete' || driver === 'incomplete' || this.loadingDone || this.imgUploading) return;
    // The larger tip is compared, not the sum: with a total of 30, tips of 25 and 10 raise no
    // question.
    if (!(await this.meansTip(Math.max(shop?.tip.amount ?? 0, driver?.tip.amount ?? 0)))) return;
    const wasSentBefore = this.wasSent;
    // Set before the call, because an answer can be lost after the review was stored. Until the
    // outcome is known, the photos count as shown and are not deleted.
    this.loadingDone = this.wasSent = true;
    try {
      const own = await this.store.store(this.order, { author, keys: this.keys, shop: shop && { ...shop, photos: this.photos }, driver });
      // False when another submission rated the shop first; the photos picked here then belong to
      // no review and go when the page closes.
      this.wasSent = own.shop;
      // A party whose stored review is not from this page is charged 0, so a tip goes only with
      // its own review.
      const tips = { shop: (own.shop && shop?.tip.amount) || 0, driver: (own.driver && driver?.tip.amount) || 0 };
      // Undefined means that there was nothing to charge, and the toast then has no header.
      const paid = tips.shop || tips.driver ? await this.store.tipconfirm(this.order, tips) : undefined;
      const header = paid === undefined ? undefined : paid ? 'Payment success.' : 'Payment failed.';
      const message = own.shop || own.driver ? 'Thank you for feedback!' : "You've already rated this order.";
      this.messages.toast(message, { header, duration: 4000, color: paid === false ? 'danger' : undefined });
      // Closes even if the charge failed, since the review is stored; the tip can be retried
      // through `tippayretry`.
      await this.close(true);
    } catch (error) {
      // A refusal proves that this try stored nothing. The earlier value returns, not plain false,
      // because a try before it may have been stored with its answer lost. Other errors leave the
      // flag set.
      if (errorCode(error) === 'permission-denied') this.wasSent = wasSentBefore;
      tellFailure(this.messages, 'Your feedback was not sent.', error);
    }
    this.loadingDone = false;
  }
}
