import { categoriesOf, type Shop } from '#records';
import { rich, type Wording } from '#ui';

/** By the field's text in lower case; a record without it sorts as " - ". */
function sortByPropertyName<Fields>(records: readonly Fields[], field: keyof Fields): Fields[] {
  const text = (record: Fields) => String(record[field] || ' - ').toLowerCase();
  return records.toSorted((a, b) => Number(text(a) > text(b)) - Number(text(a) < text(b)));
}

const filterByKeyValue = <Fields>(records: readonly Fields[], field: keyof Fields) => records.filter(record => record[field]);

export function hasDuplicateCategory(shop: Shop): boolean {
  const names = categoriesOf(shop).map(({ name }) => name);
  return new Set(names).size < names.length;
}

const surchargeLine = ({ name, surcharge }: Shop, at: number) =>
  `${at + 1}) [${name}] ${surcharge != null && surcharge >= 0 ? surcharge : 'X'}`;

export const surchargeLines = (shops: readonly Shop[]) => [
  'Print shop with surcharge',
  ...filterByKeyValue(shops, 'surcharge').map(surchargeLine),
];

/** Only shops that set their surcharge by weekday (0 is Sunday) are in either list. */
export function surchargeByDayLines(shops: readonly Shop[], weekday: number, which: 'with' | 'without'): string[] {
  const lines = shops
    .filter(({ surchargeByDay }) => surchargeByDay?.length && !!surchargeByDay[weekday] === (which === 'with'))
    .map((shop, at) => `${surchargeLine(shop, at)} ${JSON.stringify(shop.surchargeByDay)}`);
  return [`Print shop ${which} surcharge for today`, ...(lines.length ? lines : ['no results'])];
}

/** Shops whose guests cannot pay at the table (mode 0) are always listed. */
export function payModeLines(shops: readonly Shop[], mode = 0): Wording[] {
  const modeOf = (shop: Shop) => shop.POS_options?.tableOrderPayMode;
  const listed = shops.filter(shop => modeOf(shop) === mode || modeOf(shop) === 0);
  return sortByPropertyName(listed, 'name').map((shop, at) => rich`${at + 1}. ${shop.name} - ${modeOf(shop)} <br/>`);
}

export function tableCountLines(shops: readonly Shop[], listTables: boolean): Wording[] {
  const listed = shops.filter(shop => shop.POSTYPE === 'table' && shop.gridSet?.length);
  return sortByPropertyName(listed, 'name').map(({ name, gridSet }, at) => {
    const tables = filterByKeyValue(gridSet ?? [], 'name').map((cell, number) => `${number}.${cell.name} / `);
    return rich`${at + 1}. ${name} - ${gridSet?.length} <br/>${listTables ? rich`${tables}<br/><br/>` : ''}`;
  });
}
