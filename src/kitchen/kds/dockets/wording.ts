import { countText, joinWords, type Order, type OrderLine, placeLabel, shownOptions } from '#records';

type Placed = Pick<Order, 'orderinfo' | 'detail'>;

const isDinein = ({ orderinfo }: Placed) => orderinfo.pickup === 'dinein';

export const cardPlace = (order: Placed) =>
  joinWords(placeLabel(order, { table: 'Table ', unnamed: ['delivery'] }), !isDinein(order) && order.detail.dineinno);

export const rowPlace = (order: Placed) =>
  joinWords(
    placeLabel(order, { table: '', unnamed: ['delivery'] }),
    !isDinein(order) && !order.orderinfo.shortno && order.orderinfo.orderno,
  );

export const localHistoryPlace = (order: Placed) => placeLabel(order, { table: 'Table ', unnamed: ['pickup', 'delivery'] });

export function historyPlace(order: Placed) {
  const label = placeLabel(order, { table: 'Table ', dineIn: 'Dinein ', unnamed: ['pickup', 'delivery'] });
  return label === 'Dinein' ? 'Servora' : label;
}

export function titleOf(allcount: number, station: string) {
  return [allcount && countText(allcount, 'Order'), station].filter(Boolean).join(' - ') || 'Kitchen Display System';
}

/** The name that the cooks know, and under it the menu's. */
export function namesOf({ menuname, name_kitchen }: OrderLine, kitchenName: boolean | undefined, showOrgName: boolean) {
  return kitchenName && name_kitchen ? { name: name_kitchen, original: showOrgName ? menuname : '' } : { name: menuname, original: '' };
}

/** The options that the kitchen cooks; those with priority are the hall's. */
export const cookedOptions = (line: OrderLine) =>
  shownOptions(line)
    .filter(({ priority }) => !priority)
    .map(({ title, name, nameArr, qtyArr }) => ({
      title: title ? `${title} - ` : '',
      names: nameArr?.length ? nameArr.map((name, at) => (Number(qtyArr?.[at]) > 1 ? `${name} ×${qtyArr?.[at]}` : name)) : [name],
    }));

/** "2h 5m 3s ": each unit that is not 0, with a blank after it. */
export function timeLeftText(ms: number) {
  const seconds = Math.max(Math.floor(ms / 1000), 0);
  const units = { h: Math.floor(seconds / 3600), m: Math.floor(seconds / 60) % 60, s: seconds % 60 };
  return Object.entries(units).reduce((text, [unit, count]) => (count ? `${text}${count}${unit} ` : text), '');
}
