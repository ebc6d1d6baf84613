import { calcLastOrderTime, sellsByUnit, type Shop } from '#records';
import { offersDelivery } from '#records/sale';

/**
 * What the page shows of the shop's document. It is read anew each time, so it cannot be left over from another shop. Of one that is hidden,
 * notice, description and picture are left out.
 */
export function factsOf(shop: Shop = {}, isHidden = false) {
  const words: Shop = isHidden ? {} : shop;
  return {
    openhours: shop.openhours ?? [],
    lastorderTime: shop.lastorderTime ?? 0,
    lastorderHour: calcLastOrderTime(shop.lastorderTime ?? 0).hours,
    lastorderMin: calcLastOrderTime(shop.lastorderTime ?? 0).minutes,
    shortinfo: words.shortinfo ?? '',
    shopnotice: words.notice ?? '',
    formnotice: words.notice_form ?? '',
    autoPopupNotice: !!shop.notice_autopopup,
    ratingAvg: shop.reviews?.ratingavg ?? 0,
    maxreviewcount: shop.reviews?.ratingcount ?? 0,
    shopstatus: shop.status,
    market: sellsByUnit(shop),
    shopimg: words.img?.url ?? null,
    shopthumb: words.imgthumb?.url ?? null,
    shopaddr: shop.address,
    shopcontact: shop.contact,
    shopDeliverable: offersDelivery(shop),
    shopTakeawayable: shop.takeawayable ?? true,
    shopDineinable: shop.dineinable ?? true,
    orderVote: !!shop.orderVote,
    useCallattenant: !!shop.POS_options?.QRcallattendant,
    useFlexGroupCat: !!(shop.useFlexGroupCat || shop.testfeature?.flexgroupcat),
    isBuffetOnly: !!shop.timerServerOptions?.buffetOnly,
  };
}
