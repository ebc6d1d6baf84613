import { calcLastOrderTime, type OrderType, sellsByUnit, type Shop } from '#records';

/** What only repeats the shop document is read from it, so it cannot be left over from another shop. */
export class ShopFacts {
  shopdata?: Shop;

  accepts(type: OrderType) {
    return { pickup: this.shopTakeawayable, delivery: this.shopDeliverable, dinein: this.shopDineinable }[type];
  }

  get openhours() {
    return this.shopdata?.openhours ?? [];
  }

  get lastorderTime() {
    return this.shopdata?.lastorderTime ?? 0;
  }

  get lastorderHour() {
    return calcLastOrderTime(this.lastorderTime).hours;
  }

  get lastorderMin() {
    return calcLastOrderTime(this.lastorderTime).minutes;
  }

  get shortinfo() {
    return this.shopdata?.shortinfo ?? '';
  }

  get shopnotice() {
    return this.shopdata?.notice ?? '';
  }

  get formnotice() {
    return this.shopdata?.notice_form ?? '';
  }

  get autoPopupNotice() {
    return !!this.shopdata?.notice_autopopup;
  }

  get ratingAvg() {
    return this.shopdata?.reviews?.ratingavg ?? 0;
  }

  get maxreviewcount() {
    return this.shopdata?.reviews?.ratingcount ?? 0;
  }

  get shopstatus() {
    return this.shopdata?.status;
  }

  get market() {
    return !!this.shopdata && sellsByUnit(this.shopdata);
  }

  get shopimg() {
    return this.shopdata?.img?.url ?? null;
  }

  get shopthumb() {
    return this.shopdata?.imgthumb?.url ?? null;
  }

  get shopaddr() {
    return this.shopdata?.address;
  }

  get shopcontact() {
    return this.shopdata?.contact;
  }

  get shopDeliverable() {
    return this.shopdata?.deliverable ?? true;
  }

  get shopTakeawayable() {
    return this.shopdata?.takeawayable ?? true;
  }

  get shopDineinable() {
    return this.shopdata?.dineinable ?? true;
  }

  get orderVote() {
    return !!this.shopdata?.orderVote;
  }

  get useCallattenant() {
    return !!this.shopdata?.POS_options?.QRcallattendant;
  }

  get useFlexGroupCat() {
    return !!(this.shopdata?.useFlexGroupCat || this.shopdata?.testfeature?.flexgroupcat);
  }

  get isBuffetOnly() {
    return !!this.shopdata?.timerServerOptions?.buffetOnly;
  }
}
