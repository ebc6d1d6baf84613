import { calcLastOrderTime, isUnseen, sellsByUnit, type Shop } from '#records';

/**
 * Anybody can found a shop called "Refunds". Until it is approved, strangers read none of its words, nor those in its picture: they stand under
 * the platform's address.
 */
const wordsOf = (shop: Shop, isTeam: boolean) => (isTeam || !isUnseen(shop) ? shop : {});

/** What the page shows of the shop's document. It is read anew each time, so it cannot be left over from another shop. */
export const factsOf = (shop: Shop = {}, isTeam = false) => ({
  openhours: shop.openhours ?? [],
  lastorderTime: shop.lastorderTime ?? 0,
  lastorderHour: calcLastOrderTime(shop.lastorderTime ?? 0).hours,
  lastorderMin: calcLastOrderTime(shop.lastorderTime ?? 0).minutes,
  shortinfo: wordsOf(shop, isTeam).shortinfo ?? '',
  shopnotice: wordsOf(shop, isTeam).notice ?? '',
  formnotice: wordsOf(shop, isTeam).notice_form ?? '',
  autoPopupNotice: !!shop.notice_autopopup,
  ratingAvg: shop.reviews?.ratingavg ?? 0,
  maxreviewcount: shop.reviews?.ratingcount ?? 0,
  shopstatus: shop.status,
  market: sellsByUnit(shop),
  shopimg: wordsOf(shop, isTeam).img?.url ?? null,
  shopthumb: wordsOf(shop, isTeam).imgthumb?.url ?? null,
  shopaddr: shop.address,
  shopcontact: shop.contact,
  shopDeliverable: shop.deliverable ?? true,
  shopTakeawayable: shop.takeawayable ?? true,
  shopDineinable: shop.dineinable ?? true,
  orderVote: !!shop.orderVote,
  useCallattenant: !!shop.POS_options?.QRcallattendant,
  useFlexGroupCat: !!(shop.useFlexGroupCat || shop.testfeature?.flexgroupcat),
  isBuffetOnly: !!shop.timerServerOptions?.buffetOnly,
});
