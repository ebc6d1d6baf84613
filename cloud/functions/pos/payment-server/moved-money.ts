import { collectionPath, docIn, MINUTE_MS, type Stamp, type Tender, tenderPath, type Written } from '#records';
import { foundRefund, isOff } from '#records/tenders';
import { serverTime, type Transaction, type Writer } from '../../documents';
import type { Job, Resources } from '../../function';
import { oneByOne } from '../../one-by-one';

/** Money that a terminal or the payment server has moved, or that a gift card has got back. Its till writes that on the payment, unless it has gone down or was left meanwhile. */
interface MovedMoney {
  shopkey: string;
  movedAt: Stamp;
  /** The payment's id. */
  tender: string;
  /** The payment as it is written should it have no document. */
  taken?: Tender;
  refund?: { name: string; cents: number };
}

const TILLS_TURN_MS = MINUTE_MS;

const movedMoneyPath = collectionPath<MovedMoney>('server/terminals/moved');

export const noteMoved = (money: Omit<Written<MovedMoney>, 'movedAt'>, { documents }: Resources, writer: Writer<unknown> = documents) =>
  writer.set(docIn(movedMoneyPath, documents.newId()), { ...money, movedAt: serverTime() });

/** Writes down what no till has. All other tills then see it, and boards and reports follow. */
export const bookMovedMoney: Job = {
  schedule: { everyMinutes: 1 },
  async run({ documents, now }) {
    const where = [['movedAt', '<=', new Date(now.getTime() - TILLS_TURN_MS)] as const];
    await oneByOne(await documents.list({ collection: movedMoneyPath, where, orderBy: ['movedAt'], limit: 1000 }), ({ id, data }) =>
      documents.transaction(async transaction => {
        await book(data, transaction);
        transaction.delete(docIn(movedMoneyPath, id));
      }),
    );
  },
};

async function book({ shopkey, tender, taken, refund }: MovedMoney, transaction: Transaction) {
  const path = tenderPath(shopkey, tender);
  const stored = await transaction.get(path);
  const payment = stored ?? taken;
  const { entries, refunds, bill } = payment ?? {};
  if (!stored && taken) transaction.set(path, taken);
  // Whoever works for the shop may have stored nonsense there.
  if (!payment || !entries?.[0] || !refund || refunds?.[refund.name]) return;
  // A till gives a gift card its money back before it takes the payment off.
  if (isOff(payment) && entries[0].type === 'GiftCard') return;
  const amount = refund.cents / 100;
  const own = { amount, record: foundRefund(entries[0], refund.name, amount), ...(bill && { bill }), at: serverTime() };
  transaction.merge(path, { refunds: { [refund.name]: own }, ...(bill && { news: true }) });
}
