import { type CardMoney, type DeliveryJob, DeliveryStatus, type Order, type OrderInfo, orderRefundPath, OrderState } from '#records';
import { serverTime, type Writer } from '../documents';
import type { Charge, Purchase } from '../ordering/cards/ledger';

interface Refund {
  name: string;
  cents: number;
  isRest: boolean;
  /** What the order's card had brought and got back until then. */
  charged: CardMoney;
}

/** What payouts deduct the refund by. Nothing that others have written into order or delivery may keep it out of the books. */
export function bookOrderRefund(
  writer: Writer,
  { name, cents, isRest, charged }: Refund,
  { reference, pspReference, purchase }: Charge & { purchase: Purchase },
  { orderinfo, detail }: Order,
  job: DeliveryJob | undefined,
) {
  const { shopkey, orderno } = purchase;
  const driver = job?.status === DeliveryStatus.delivered ? job.delivery : null;
  writer.set(orderRefundPath(`${pspReference}-${name}`), {
    createdDate: serverTime(),
    orderkey: reference,
    order: {
      orderinfo: {
        ...countedFields(orderinfo),
        // Of these, staff can write on the order what they like once it is paid out.
        refundamount: charged.refunded,
        deliveryfee: job?.order?.deliveryfee,
        orderno,
        paid: 'app-paid',
        charged,
      },
      detail: { shopkey, shopname: shortText(detail.shopname), state: OrderState.done, surcharge: detail.surcharge },
    },
    amount: cents / 100,
    isRest,
    driver: driver && { uid: driver.uid, name: shortText(driver.name), earning: driver.earning },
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
