import { type CardMoney, type Order, type OrderInfo, orderRefundPath, OrderState } from '#records';
import { serverTime, type Writer } from '../documents';
import type { Charge, Purchase } from '../ordering/cards/ledger';

interface Refund {
  name: string;
  cents: number;
  isRest: boolean;
  /** What the order's card had brought and got back until then. */
  charged: CardMoney;
}

/** What payouts deduct the refund by. Nothing that others have written into the order may keep it out of the books. */
export function bookOrderRefund(
  writer: Writer,
  { name, cents, isRest, charged }: Refund,
  { reference, pspReference, purchase }: Charge & { purchase: Purchase },
  { orderinfo, detail }: Order,
) {
  const { shopkey, orderno } = purchase;
  writer.set(orderRefundPath(`${pspReference}-${name}`), {
    createdDate: serverTime(),
    orderkey: reference,
    order: {
      orderinfo: {
        ...countedFields(orderinfo),
        // Of these, staff can write on the order what they like once it is paid out.
        refundamount: charged.refunded,
        orderno,
        paid: 'app-paid',
        charged,
      },
      detail: { shopkey, shopname: shortText(detail.shopname), state: OrderState.done, surcharge: detail.surcharge },
    },
    amount: cents / 100,
    isRest,
  });
}

const countedFields = ({ pickup, orderdate, ordertotal, platetotal, refundcount, ...rates }: OrderInfo) => ({
  pickup,
  orderdate,
  ordertotal,
  platetotal,
  refundcount: refundcount ?? 0,
  addProcessingFee: rates.addProcessingFee,
  customerFeeRate: rates.customerFeeRate,
  appFeeRate: rates.appFeeRate,
  storeSideFee: rates.storeSideFee,
});

const shortText = (text: unknown) => (typeof text === 'string' ? text.slice(0, 200) : '');
