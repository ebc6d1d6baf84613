import { type BillAdjust, PROCESSING_FEE, type SubBill } from '../bill';
import type { OrderLine } from '../cart';
import { roundToCent } from '../money';
import { linesTotal, type OrderDraft } from '../sale';

/** The bill of an order that a card paid in full. Its rows add up to what was charged, to the cent. */
export function chargedBill({ orderinfo, detail }: OrderDraft, charged: number): SubBill {
  const goods = [...detail.item, ...detail.item.flatMap(plateLine)];
  const delivery = orderinfo.deliveryfee ? [lineOf('Delivery fee', orderinfo.deliveryfee, 1, { addlcharge: true })] : [];
  const item = [...goods, ...delivery];
  const subtotal = linesTotal(item);
  const rate = orderinfo.surcharge ?? 0;
  const surcharge = orderinfo.addProcessingFee ? roundToCent((linesTotal(goods) * rate) / 100) : roundToCent(charged - subtotal);
  const adjusttotal = [
    charge('Surcharge', rate, '%', surcharge),
    charge(PROCESSING_FEE, '', '$', roundToCent(charged - subtotal - surcharge)),
  ];
  return {
    item,
    subtotal,
    total: charged,
    adjusttotal: adjusttotal.filter(({ amount }) => amount),
    paid: [{ type: 'Card', received: charged }],
    paidonbill: charged,
    paydone: true,
  };
}

export const plateLine = ({ selectedPlate: plate, quantity }: OrderLine) =>
  plate?.price ? [lineOf(plate.name, plate.price, quantity, { plateitem: true, platecolor: plate.color })] : [];

function lineOf(menuname: string, menuprice: number, quantity: number, marks: Partial<OrderLine>): OrderLine {
  return { menuname, menuprice, quantity, total: roundToCent(menuprice * quantity), ...marks };
}

function charge(name: string, rate: BillAdjust['rate'], type: BillAdjust['type'], amount: number): BillAdjust {
  return { title: 'addlcharge', name, rate, type, amount, inherit: '', auto: true };
}
