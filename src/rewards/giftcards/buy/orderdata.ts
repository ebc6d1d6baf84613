import { OrderState, type Shop } from '#records';
import type { Dedication } from '#records/giftcards';
import { orderNumber } from '#records/sale';

/** The sale in the shape of an order, as the checkout takes it. It is never stored: the kitchen would get a "Gift Card". */
export function initorderdata(shopkey: string, shop: Shop, dollars: number, { senderName, purchaserEmail }: Dedication) {
  const options = shop.customer_options;
  return {
    orderinfo: {
      name: senderName || purchaserEmail,
      contact: purchaserEmail,
      ordertotal: dollars,
      pickup: 'pickup',
      surcharge: shop.surcharge ?? 0,
      addProcessingFee: options?.addProcessingFee ?? false,
      customerFeeRate: options?.customerFeeRate ?? 0,
      appFeeRate: options?.appFeeRate ?? null,
      orderno: orderNumber(new Date()),
    },
    detail: {
      appPayable: true,
      cart_option: shop.cart_option,
      customer_options: options ?? null,
      state: OrderState.new,
      tableName: 'Online',
      shopkey,
      shopname: shop.name,
      item: [{ category: 'Giftcard', menuname: 'Gift Card', menuprice: dollars, quantity: 1, total: dollars }],
    },
    itemstate: {},
  };
}
