import type { OrderType, Shop } from '#records';

const DINE_IN_THERE = 'Dine-in orders should be placed in the restaurant. Please follow the restaurant instructions.';

/** What a customer should know before ordering. Whoever scanned a code is at the shop already and needs no directions. */
export function remarksFor(shop: Shop, type: OrderType, scanned: boolean): string[] {
  return [
    shop.surcharge && `A surcharge of ${shop.surcharge}% will apply on your bill.`,
    !scanned && type === 'pickup' && shop.takeawayMessageDisplay && shop.takeawayMessage,
    !scanned && type === 'dinein' && shop.dineinOnlyInShop && (shop.dineinOnlyInShopMsg || DINE_IN_THERE),
  ].filter((remark): remark is string => !!remark);
}
