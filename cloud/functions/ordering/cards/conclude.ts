import { describeTable, type Shop, shopDate, shopPath } from '#records';
import { isPaidDirectly } from '#records/sale';
import { chargedBill } from '#records/charged-bill';
import { invoiceMail } from '#records/invoice';
import { invoiceSettings } from '../../../settings';
import type { Transaction } from '../../documents';
import type { Job, Resources } from '../../function';
import type { BankAnswer, Mail } from '../../outside';
import { answeredBy } from '../../reminders';
import { deliverGiftcard, issueGiftcard } from '../../rewards/giftcard-sales';
import { type AcceptedOrder, placedBefore, writeOrder } from '../orders/create-order';
import { partysTable } from '../orders/admit-table';
import { bookDirectPayment, directPaymentMarks } from './direct-payment';
import { book, cancel, type Charge, chargeOf, chargesPath, isOpen, type OpenCharge } from './ledger';
import { prepareToStoreCard } from './shoppers';

type PaidOrder = OpenCharge & { order: AcceptedOrder };

/** Whoever was paying has asked the staff by then, or left. */
export const TOO_LATE_MS = 15 * 60_000;

/** Asks the bank about a charge that is booked as presented. Whoever finds one may do so: the bank answers all alike. */
export async function askBank({ attempt, purchase }: OpenCharge, resources: Resources) {
  const answer = await resources.cards.charge({ attempt, cents: purchase.cents, card: purchase.card });
  await conclude(attempt, 'presented', answer, resources);
  return answer;
}

/** A run may end between asking the bank and booking its answer. Then money may have moved, and the order is still owed. */
export const finishCharges: Job = {
  schedule: { everyMinutes: 5 },
  async run(resources) {
    const left = await resources.documents.list({ collection: chargesPath, where: [['status', '==', 'presented']] });
    // A hosted project stops all of them at the first failure that it hears of.
    const tell = (error: unknown) => console.error('A charge was not finished.', error);
    await Promise.all(left.flatMap(({ data }) => (isOpen(data) ? askBank(data, resources).catch(tell) : [])));
  },
};

/** Books the bank's answer, if the charge still stands where it stood when the bank was asked. */
export async function conclude(attempt: string, asked: Charge['status'], answer: BankAnswer, resources: Resources) {
  const { isPaid, invoice, sold, isUnneeded } = await resources.documents.transaction(async transaction => {
    const charge = await chargeOf(transaction, attempt);
    if (!isOpen(charge) || charge.status !== asked) return { isPaid: charge?.status === 'authorised' };

    if (answer.status !== 'authorised') book(transaction, { ...charge, ...answer });
    else if (charge.giftcard) {
      const { pspReference } = answer;
      book(transaction, { ...charge, status: 'authorised', result: { resultCode: 'Authorised' }, pspReference, shopperRef: pspReference });
      issueGiftcard(transaction, charge.giftcard, { ...charge.purchase, pspReference }, resources);
      return { isPaid: true, sold: charge.reference };
    }
    // It was placed in another way while the charge was waiting, or the bank was away for long.
    else if (resources.now.getTime() - charge.createdDate.getTime() > TOO_LATE_MS || (await placedBefore(transaction, charge.order.id)))
      return { isPaid: false, isUnneeded: true };
    else return { isPaid: true, invoice: await placePaidOrder(transaction, charge, answer.pspReference, resources) };
    return { isPaid: false };
  });

  if (answer.status === 'authorised' && !isPaid) await resources.cards.release(answer.pspReference);
  // Not before that: the bank may be away again, and only for an open charge does the job ask it once more.
  if (isUnneeded)
    await resources.documents.transaction(async transaction => {
      const charge = await chargeOf(transaction, attempt);
      if (charge?.status === asked) cancel(transaction, charge);
    });
  // After a late approval there is no buyer at the screen to ask for the mail.
  if (sold && asked === 'pending') await deliverGiftcard(sold, resources);
  // The order is paid and placed: the payer must not be told otherwise for want of a mail.
  if (invoice) await resources.mail.send(invoice).catch((error: unknown) => console.error('A tax invoice could not be sent.', error));
}

/** Staff may have moved the guest's party while the bank asked who pays. */
async function atPartysTable(transaction: Transaction, { order, purchase, createdDate }: PaidOrder, { gridSet }: Shop, now: Date) {
  const { detail } = order.orderdata;
  if (detail.tableno == null || purchase.byStaff) return order;
  const tableno = await partysTable(purchase.shopkey, detail.tableno, createdDate.getTime(), { documents: transaction, now });
  if (tableno === detail.tableno) return order;
  const { name: tableName } = describeTable(gridSet, String(tableno));
  return { ...order, orderdata: { ...order.orderdata, detail: { ...detail, tableno, tableName } } };
}

/** Books the money and writes the order in one commit, so that neither is ever without the other. Gives the tax invoice. */
async function placePaidOrder(
  transaction: Transaction,
  charge: PaidOrder,
  pspReference: string,
  resources: Resources,
): Promise<Mail | undefined> {
  const { now } = resources;
  const { purchase } = charge;
  const shop = (await transaction.get(shopPath(purchase.shopkey))) ?? {};
  const order = await atPartysTable(transaction, charge, shop, now);
  const storeCard = purchase.byStaff ? undefined : await prepareToStoreCard(purchase, transaction, resources);
  // The platform pays the driver, so the money of a delivery comes to it, wherever the shop's other cards go.
  const direct = isPaidDirectly(shop) && order.orderdata.orderinfo.pickup !== 'delivery';
  const marks = direct ? directPaymentMarks(shop, pspReference) : { piid: pspReference, toMerchant: null };
  const charged = { amount: purchase.cents / 100, refunded: 0 };
  const placed = await writeOrder(transaction, order, now, { paid: 'app-paid', charged, ...marks });

  const bill = chargedBill(order.orderdata, charged.amount);
  const paid = { ...charge, status: 'authorised', result: { resultCode: 'Authorised' }, pspReference, remindAt: answeredBy(now) } as const;
  book(transaction, { ...paid, shopperRef: storeCard?.() });
  if (direct) bookDirectPayment(transaction, { id: order.id, order: placed, bill, shop, card: purchase.card, pspReference, now });

  const invoice = { shop, bill, order: { ...order.orderdata, timenow: shopDate(shop, now) } };
  return purchase.email ? invoiceMail(invoice, purchase.email, invoiceSettings(purchase.origin)) : undefined;
}
