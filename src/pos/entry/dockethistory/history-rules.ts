import { type Docket, receiptBill } from '#pos/orders';
import { isVoided, OrderState, placeLabel, sumOf } from '#records';

export type Selection = number | string | null | undefined;

const isTable = (stored: Selection, table: Selection) => stored != null && String(stored) === String(table);

export const hasMoved = ({ detail: { tableno, tablenowas } }: Docket) => !!tableno && !!tablenowas && !isTable(tableno, tablenowas);

export const hasMovedOutOf = (docket: Docket, table: Selection) => hasMoved(docket) && isTable(docket.detail.tablenowas, table);

/** The refund of a bill stands on each of its dockets, and counts on the last. */
const ownRefund = ({ orderkey, orderinfo: { orderkeyArr, refundamount } }: Docket) =>
  !Array.isArray(orderkeyArr) || orderkeyArr.at(-1) === orderkey ? (refundamount ?? 0) : 0;

export const totalsOf = (dockets: Docket[]) => ({
  totalamount: sumOf(dockets, docket => (docket.detail.state > OrderState.cancelled ? docket.calcedtotal : 0)),
  totalrefund: sumOf(dockets, ownRefund),
});

export function headOf(docket: Docket, market: boolean) {
  const { groupbill, ordernoArr, orderno, cleared } = docket.orderinfo;
  const { tableno, shopkey, groupbill: older } = docket.detail as Docket['detail'] & { groupbill?: number };
  const billed = Array.isArray(ordernoArr) ? ordernoArr : [];
  const remarks = [cleared && (typeof cleared === 'string' ? `Cleared: ${cleared}` : 'Cleared'), isVoided(shopkey) && 'Void'];
  return {
    place: placeLabel(docket, { table: 'Table.', noType: 'No Type', market }),
    bill: (groupbill ?? older ?? 0) > 1 ? `${billed.indexOf(orderno) + 1} / ${groupbill ?? older}` : '',
    remarks: tableno ? [] : remarks.filter(Boolean),
  };
}

/** A reprint shows the order as it was placed: charges only where the card has paid them, and no refund. */
export function reprintedReceipt(docket: Docket) {
  const { paid, surcharge, pickup, customerorder, name } = docket.orderinfo;
  const orderinfo = { ...docket.orderinfo, refundamount: 0, surcharge: paid === 'app-paid' ? surcharge : null };
  return { bill: receiptBill({ ...docket, orderinfo }), customerName: pickup === 'pickup' && !customerorder ? name : null };
}
