import { type BillDocket, placeLabel, type Shop, toDate } from '#records';

/** "#301", or "#301 ~ #305(3)" for a bill of several orders. */
function numberLine([first, ...others]: string[] = []) {
  if (!first) return '';
  return others.at(-1) ? `#${first} ~ #${others.at(-1)}(${others.length + 1})` : `#${first}`;
}

/** The lines above a receipt's items, in the order in which `printreceipt` takes them. `suffix` names a part of a split bill. */
export function receiptHeading(shop: Shop, docket: Pick<BillDocket, 'orderinfo' | 'detail' | 'ordernoArr' | 'timenow'>, suffix = '') {
  const abn = shop.abn ? `ABN : ${shop.abn}\n` : '';
  const place = placeLabel(docket, { numberFirst: true, anyType: true, noType: 'Takeaway' });
  return [
    shop.companyname || shop.name,
    `\n${abn}${shop.companynumber || shop.contact || ''}\n${shop.address ?? ''}\n`,
    `${place}${suffix}\n`,
    numberLine(docket.ordernoArr),
    `\nDate: ${(toDate(docket.timenow) ?? new Date()).toLocaleString('en-AU')}\n`,
  ] as const;
}
