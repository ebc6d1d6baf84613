import { type OrderType, type PlateItem, serviceTypeOf, roundToCent } from '#records';
import type { AddmenuPage } from '../addmenu.page';
import { acceptPrices, type DraftDiscount, type DraftItem, hasPlate, ORDER_TYPES } from '../draft';
import { isPrice, leavesNoPrice } from '../record';

const LONGEST_PRICE = 6;

/** What the editor reads of a number field. A browser gives no text for what it cannot read as a number. */
export interface PriceField {
  value: string;
  validity?: { badInput: boolean };
}

/** A market shows only the unit price, so the two hidden prices move with it unless they were set apart. */
export function setPrice(item: DraftItem, type: OrderType, price: number | null | undefined, market = false) {
  const following = market ? ORDER_TYPES.filter(other => (item[`price_${other}`] ?? item.price_pickup) === item.price_pickup) : [type];
  for (const moved of following) item[`price_${moved}`] = price;
}

export function numberOnlyPass(page: AddmenuPage, field: PriceField, type: OrderType) {
  const { item } = page;
  const digits = field.value.replace(/[^\d.]/g, '');
  if (!digits && (field.value || field.validity?.badInput)) return page.presentToast('Please input numeric characters only.');
  if (digits.length <= LONGEST_PRICE) return acceptPrices(item);
  page.presentToast('The amount is too large.');
  if (Number(digits) !== 0) setPrice(item, type, item[`previous_${type}`], page.market);
}

export function toggleServiceType(page: AddmenuPage) {
  const { item } = page;
  const offered = Object.values(item.serviceType ?? {}).some(Boolean);
  if (page.initLoading || offered === item.menustatus) return;
  item.menustatus = offered;
  page.presentToast(offered ? 'Menu status enabled' : 'Menu status disabled');
}

export function togglePlateitem(page: AddmenuPage) {
  const { item, plateitemList = [] } = page;
  if (hasPlate(item)) {
    delete item.selectedPlate;
    delete item.selectedPlateIdx;
  } else if (plateitemList.length) Object.assign(item, { selectedPlate: plateitemList[0], selectedPlateIdx: 0 });
  else page.presentToast('This shop has no plates yet.');
}

export function selectPlate(item: DraftItem, selectedPlate: PlateItem, selectedPlateIdx: number) {
  Object.assign(item, { selectedPlate, selectedPlateIdx, price_pickup: 0, price_delivery: 0, price_dinein: 0 });
  acceptPrices(item);
}

export async function applydifferentprice(page: AddmenuPage): Promise<void> {
  const answer = await page.messages.form({
    header: 'Different price by quantity',
    message: 'Add quantity and price.',
    fields: {
      quantity: { type: 'number', placeholder: 'Set quantity (number only)' },
      price: { type: 'number', placeholder: 'Set price (number only)' },
    },
    buttons: ['Cancel', 'Apply'],
  });
  if (!answer) return;
  const [quantity, price] = [answer.values.quantity, answer.values.price].map(parseFloat);
  if (quantity >= 0 && price >= 0) {
    page.item.pricediffbyquantity = { quantity: Math.trunc(quantity), pickupprice: roundToCent(price), deliveryprice: roundToCent(price) };
    return;
  }
  const again = { header: 'Data incorrect', subHeader: 'Please fill in all field with number only!', buttons: ['Ok'] };
  if (await page.messages.alert(again)) await applydifferentprice(page);
}

/** Undefined when the discount leaves this order type alone. It may be negative: it shows what was typed. */
export function discountedPrice(item: DraftItem, type: OrderType, discount: DraftDiscount): number | undefined {
  const { discountrate, discounttype, discount_ordertype } = discount;
  if (!discountrate || !discount_ordertype[serviceTypeOf(type)]) return undefined;
  const price = item[`price_${type}`] ?? 0;
  return price - (discounttype === '$' ? discountrate : (price * discountrate) / 100);
}

export function priceWarnings(item: DraftItem, discount: DraftDiscount): string[] {
  const takeaway = item.price_pickup;
  const amountOff = discount.discounttype === '$' ? (discount.discountrate ?? 0) : 0;
  const negative = !!takeaway && (takeaway < 0 || amountOff > takeaway);
  return [
    !isPrice(takeaway) && '* takeaway price is required.',
    !!takeaway &&
      !(isPrice(item.price_delivery) && isPrice(item.price_dinein)) &&
      '* empty field of delivery or dine-in price will be filled with takeaway price.',
    negative && '* The menu price cannot be negative',
    isPrice(takeaway) && !negative && leavesNoPrice(item, discount) && '* Each discounted price must be filled in, and above the amount.',
  ].filter(warning => warning !== false);
}
