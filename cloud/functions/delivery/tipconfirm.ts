import { collectionPath, deliveryPath, docIn, inCents, type Order, orderPath, shopPath, type StoredTip } from '#records';
import { feeSettings } from '#records/sale';
import { CloudError, denied } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import type { Reader, Transaction } from '../documents';
import { type CloudFunction, type Job, LOST_ANSWER, type Resources } from '../function';
import { shopsAccount } from '../ordering/cards/direct-payment';
import { chargesFor, isOfSum } from '../ordering/cards/ledger';
import type { BankAnswer, Card, EndedPayment, Payee } from '../outside';
import { appPaymentEvent, feeCentsOf, payoutEventPath } from '../payouts';

const tipChargesPath = collectionPath<TipCharge>('server/payments/tips');
const tipChargePath = (attempt: string) => docIn(tipChargesPath, attempt);

/** One attempt to take an order's tips. An order has at most one that is "presented": with the bank. */
interface TipCharge {
  attempt: string;
  /** The order's id. */
  reference: string;
  status: 'presented' | 'authorised' | 'refused';
  shopCents: number;
  driverCents: number;
  payee?: Payee;
  createdDate: Date;
  pspReference?: string;
}

/**
 * Takes an order's tips from the card that paid it, and marks them. The request only says whose tips are meant:
 * the amounts are the stored ones, and one that is paid is never taken again.
 */
export const tipconfirm: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    const { documents, now } = context;
    const reference = input.id('orderkey');
    const [forShop, forDriver] = ['amountforshop', 'amountfordriver'].map(name => input.number(name, 0, 1e6) > 0);
    const order = await documents.get(orderPath(reference));
    if (!order?.orderinfo.uid || order.orderinfo.uid !== uidOf(context)) throw denied('This is not your order.');
    // An order that staff have keyed in is theirs, but its card is a guest's. A driver may be their friend.
    if ((await paymentOf(reference, documents))?.purchase?.byStaff) throw denied('Staff give no tips by card on orders of their shop.');

    // The first round may only finish an earlier attempt, which need not have been for the same tips.
    for (;;) {
      const attempt = documents.newId();
      const charge = await documents.transaction(async transaction => {
        const earlier = await transaction.list({ collection: tipChargesPath, where: [['reference', '==', reference]] });
        const open = earlier.find(({ data }) => data.status === 'presented');
        if (open) return open.data;
        const { order, shop, driver } = await tipsOf(transaction, reference);
        const [shopCents, driverCents] = [forShop ? centsDue(shop) : 0, forDriver ? centsDue(driver) : 0];
        if (!shopCents && !driverCents) return undefined;
        const tips = { shopCents, driverCents, payee: order && (await payeeOf(transaction, order, shopCents, driverCents)) };
        const presented: TipCharge = { attempt, reference, status: 'presented', createdDate: now, ...tips };
        transaction.set(tipChargePath(attempt), presented);
        return presented;
      });
      if (!charge) return { paid: true };

      const answer = await askBank(charge, context);
      if (answer?.status === 'pending') throw new CloudError('UNAVAILABLE', 'The bank has not decided yet.');
      if (answer?.status !== 'authorised') throw new CloudError('FAILED_PRECONDITION', 'The tip could not be charged.');
      if (charge.attempt === attempt) return answer.losesAnswer ? LOST_ANSWER : { paid: true };
    }
  },
};

/** A run may end between asking the bank and booking its answer. */
export const finishTips: Job = {
  schedule: { everyMinutes: 5 },
  async run(resources) {
    const left = await resources.documents.list({ collection: tipChargesPath, where: [['status', '==', 'presented']] });
    const tell = (error: unknown) => console.error('A tip was not finished.', error);
    await Promise.all(left.map(({ data }) => askBank(data, resources).catch(tell)));
  },
};

async function tipsOf(reader: Reader, orderkey: string) {
  const [order, job] = await Promise.all([reader.get(orderPath(orderkey)), reader.get(deliveryPath(orderkey))]);
  return { order, shop: order?.orderinfo.shoptip, driver: job?.delivery ? job.drivertip : undefined };
}

/** An order that was paid into the shop's own account is in no weekly payout, so its tip must follow it there. The driver's does not. */
async function payeeOf(reader: Reader, { orderinfo, detail }: Order, shopCents: number, driverCents: number) {
  const shop = orderinfo.toMerchant && shopCents ? await reader.get(shopPath(detail.shopkey)) : undefined;
  if (!shop) return undefined;
  const { appFeeRate } = feeSettings(shop.customer_options, orderinfo.pickup);
  return shopsAccount(shop, driverCents + (await feeCentsOf({ cents: shopCents, appFeeRate })));
}

const centsDue = (tip: StoredTip | undefined) => (!tip || tip.paid ? 0 : inCents(tip.amount));

/** Books the answer too. There is none for an order that no card has paid here. */
async function askBank(charge: TipCharge, resources: Resources) {
  const { attempt, reference, shopCents, driverCents, payee } = charge;
  const payment = await paymentOf(reference, resources.documents);
  const card = payment?.purchase?.card;
  const tip = { attempt, cents: shopCents + driverCents, payee, follows: payment?.pspReference };
  const answer = card && (await resources.cards.charge({ ...tip, card }));
  if (answer?.status !== 'pending') await conclude(charge, answer, card, resources);
  return answer;
}

const conclude = (charge: TipCharge, answer: BankAnswer | undefined, card: Card | undefined, { documents, now }: Resources) =>
  documents.transaction(transaction =>
    book(transaction, charge, answer?.status === 'authorised' ? answer.pspReference : undefined, card, now),
  );

/** For a bank that has taken its time: asked again, it only repeats its first answer. */
export async function endTip(ended: EndedPayment, resources: Resources) {
  const charge = await resources.documents.get(tipChargePath(ended.attempt));
  if (charge && isOfSum(charge.shopCents + charge.driverCents, ended))
    await conclude(charge, ended.answer, (await paymentOf(charge.reference, resources.documents))?.purchase?.card, resources);
}

/** The one that the order names: an order can be placed under the id of a gift card, which somebody else has paid for. */
async function paymentOf(orderkey: string, documents: Reader) {
  const pspReference = (await documents.get(orderPath(orderkey)))?.orderinfo.piid?.split('##')[0];
  return (await chargesFor(documents, orderkey)).find(charge => charge.status === 'authorised' && charge.pspReference === pspReference);
}

/** A party without a tip gets the outcome too; one whose tip was left out of this charge does not. */
async function book(
  transaction: Transaction,
  { attempt, reference, shopCents, driverCents }: TipCharge,
  pspReference: string | undefined,
  card: Card | undefined,
  now: Date,
) {
  const [stored, { order, shop, driver }] = await Promise.all([transaction.get(tipChargePath(attempt)), tipsOf(transaction, reference)]);
  if (stored?.status !== 'presented') return;
  const shopkey = order?.orderinfo.toMerchant ? order.detail.shopkey : undefined;
  const payee = shopkey ? await transaction.get(shopPath(shopkey)) : undefined;
  const paid = !!pspReference;
  const isConcerned = (tip: StoredTip | undefined, cents: number) => tip && (cents || (!tip.paid && !centsDue(tip)));
  transaction.update(tipChargePath(attempt), { status: paid ? 'authorised' : 'refused', pspReference });
  if (isConcerned(shop, shopCents)) transaction.update(orderPath(reference), { 'orderinfo.shoptip.paid': paid });
  if (isConcerned(driver, driverCents)) transaction.update(deliveryPath(reference), { 'drivertip.paid': paid });

  if (!pspReference || !shopCents || !shopkey || !order) return;
  // The shop's staff can write the rate on the order.
  const { appFeeRate } = feeSettings(payee?.customer_options, order.orderinfo.pickup);
  const event = appPaymentEvent({ pspReference, reference: `${reference}-tip`, cents: shopCents, card, appFeeRate }, now);
  transaction.set(payoutEventPath(shopkey, pspReference), event);
}
