import type { ListedItem } from '#menu/listing';
import { discountFor, hasNoPrice, type OrderType, orderTypeNames, serviceTypeOf } from '#records';

const isServed = (item: ListedItem, type: OrderType) => item.serviceType?.[serviceTypeOf(type)] !== false;

/** What stands over the picture of an item that cannot be had. */
export function offNotice(item: ListedItem, type: OrderType): string | undefined {
  if (!item.menustatus) return item.soldout || 'OFF';
  return isServed(item, type) && !hasNoPrice(item, type) ? undefined : `${orderTypeNames[type]}\nOFF`;
}

export function discountBadge({ discountTarget, discountrate, discounttype, discountmsg }: ListedItem): string | undefined {
  if (discountTarget !== 'menu' || !discountrate) return undefined;
  const amount = discounttype === '$' ? `$${discountrate}` : `${discountrate}%`;
  return discountmsg ? `${amount} - ${discountmsg}` : `${amount} Off`;
}

/** The price for the current order type, or all three. */
export function priceRow(item: ListedItem, current: OrderType, all: boolean) {
  const types: OrderType[] = all ? ['pickup', 'delivery', 'dinein'] : [current];
  return types.map(type => ({
    type,
    name: orderTypeNames[type],
    amount: item[`finalPrice_${serviceTypeOf(type)}`],
    /** The options that go by the number of guests come on top. */
    from: type === 'pickup' && !!item.optionsByPax?.length,
    looks: {
      other: type !== current,
      struck: !isServed(item, type),
      priceOrg: !item.discountTarget,
      priceDiscount: !!item.discountTarget,
      discount_fromCat: item.discountTarget === 'category',
      discount_menu: item.discountTarget === 'menu' && !!discountFor(item, type),
    },
  }));
}

/**
 * A dish's description, whose markup then fetches nothing. Whoever has put a picture on his own server there could change it at any time, also
 * after he has left the shop, and would learn of every guest.
 */
export const withoutPictures = (html: string) => html.replace(/(src|srcset|poster|background)(?=\s*=)/gi, 'title');
