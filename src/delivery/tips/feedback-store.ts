import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database, HttpError, pause, serverTime, within } from '#platform';
import { deliveryPath, type ImagePair, orderPath, roundToCent } from '#records';
import { maskedName, reviewPath, type TipRecord } from '#records/review';
import { type Tipped, type RatedOrder, storedTipOf } from './feedback';

export interface Opinion {
  rating: number;
  review: string;
  tip: TipRecord;
}

interface Submission {
  author: { uid: string; name?: string };
  /** The id of each review, the same at every try. */
  keys: Record<Tipped, string>;
  shop?: Opinion & { photos: ImagePair[] };
  driver?: Opinion;
}

const PATIENCE_MS = 20_000;
/** With pauses that double, they outlast a cloud that starts anew. */
const CHARGE_TRIES = 5;
const PAUSE_MS = 1000;

/** Stores a customer's feedback and has its tips charged. The cloud counts the stars, and marks the tips. */
@Injectable({ providedIn: 'root' })
export class FeedbackStore {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);

  /** All or nothing, and each party once. Answers whose stored review is this submission's, also from an earlier try. */
  store({ orderkey, deliveryinfo }: RatedOrder, { author, keys, shop, driver }: Submission): Promise<Record<Tipped, boolean>> {
    const storing = this.db.transaction(async transaction => {
      const order = await transaction.get(orderPath(orderkey));
      if (!order) throw Object.assign(new Error('The order is gone.'), { code: 'not-found' });
      const { orderinfo, detail } = order;
      const common = { orderkey, orderdate: orderinfo.orderdate, uid: author.uid, username: author.name ?? null };
      const [ofShop, ofDriver] = [orderinfo.shopreviewkey ? undefined : shop, orderinfo.driverreviewkey ? undefined : driver];

      const feedback = ofShop && {
        ...common,
        // Anybody can read it.
        username: maskedName(author.name),
        reviewtype: 'shop' as const,
        shopkey: detail.shopkey,
        shopname: detail.shopname ?? '',
        shopRating: ofShop.rating,
        shopReview: ofShop.review,
        shopTip: ofShop.tip,
        shopFeedbackDate: serverTime(),
        ordereditem: [...new Set((detail.item ?? []).map(({ menuname }) => menuname))],
        shopImg: ofShop.photos.map(({ img }) => img),
        shopImgthumb: ofShop.photos.map(({ imgthumb }) => imgthumb),
      };
      if (feedback) transaction.set(reviewPath(keys.shop), feedback);
      if (ofDriver) {
        const reviews = { driverRating: ofDriver.rating, driverReview: ofDriver.review };
        transaction.set(reviewPath(keys.driver), {
          ...common,
          ...reviews,
          reviewtype: 'driver',
          driverkey: deliveryinfo?.delivery?.uid,
          drivername: deliveryinfo?.delivery?.name,
          driverTip: ofDriver.tip,
          driverFeedbackDate: serverTime(),
        });
        transaction.update(deliveryPath(orderkey), { driverreviewkey: keys.driver, reviews, drivertip: storedTipOf(ofDriver.tip) });
      }
      if (ofShop || ofDriver)
        transaction.update(orderPath(orderkey), {
          feedback,
          'orderinfo.shopreviewkey': ofShop && keys.shop,
          'orderinfo.shoptip': ofShop && storedTipOf(ofShop.tip),
          'orderinfo.driverreviewkey': ofDriver && keys.driver,
        });
      return { shop: !!ofShop || orderinfo.shopreviewkey === keys.shop, driver: !!ofDriver || orderinfo.driverreviewkey === keys.driver };
    });
    return within(PATIENCE_MS, storing);
  }

  /** Whether the tips, in dollars, are paid. The function takes each once, so a lost answer is asked for again. */
  async tipconfirm({ orderkey, orderinfo, detail, deliveryinfo }: RatedOrder, tips: Record<Tipped, number>): Promise<boolean> {
    const request = {
      uid: orderinfo.uid,
      amountforshop: roundToCent(tips.shop * 100),
      amountfordriver: roundToCent(tips.driver * 100),
      orderno: orderinfo.orderno,
      orderkey,
      shopkey: detail.shopkey,
      driveruid: deliveryinfo?.delivery?.uid ?? null,
    };
    for (let tries = 1; ; tries++) {
      try {
        await within(PATIENCE_MS, this.functions.post('/tipconfirm', request, { relay: true }));
        return true;
      } catch (error) {
        console.warn('The tips were not confirmed.', error);
        if ((error instanceof HttpError && error.status < 502) || tries === CHARGE_TRIES) return false;
        await pause(PAUSE_MS * 2 ** (tries - 1));
      }
    }
  }
}
