import {
  askedPath,
  collectionPath,
  type AskedMoney,
  docIn,
  MINUTE_MS,
  type PaidEntry,
  refundCheckPath,
  type Stamp,
  sumOf,
  tenderPath,
  toDate,
} from '#records';
import { foundRefund, isOff, unansweredText, unsureKey } from '#records/tenders';
import { CloudError } from '../../../errors';
import { isId } from '../../../input';
import { serverTime } from '../../documents';
import type { Job, Resources, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { askForRefund, tellStaff } from '../../tell-staff';
import { ordersOf, tendersOf } from '../tenders/reading';

/** What a till has asked a terminal for. Only functions write here, so that no shop holds up the others. */
interface Question {
  shopkey: string;
  id: string;
  askedAt: Stamp;
}

const questionsPath = collectionPath<Question>('server/terminals/asked');

/** Guests look for their card, and some sign. */
const ANSWERED_WITHIN_MS = 5 * MINUTE_MS;
export const noteAsked: Trigger<AskedMoney> = {
  collection: askedPath('{shopkey}'),
  async created({ id, params: { shopkey } }, resources) {
    await resources.documents.set(docIn(questionsPath, `${shopkey}-${id}`), { shopkey, id, askedAt: resources.now });
  },
};

/** Money may have moved of which only the terminal knows: its till went down, was left, or has lost the answer. */
export const tellLostAnswers: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const { documents, now } = resources;
    const where = [['askedAt', '<=', new Date(now.getTime() - ANSWERED_WITHIN_MS)] as const];
    const due = await documents.list({ collection: questionsPath, where, orderBy: ['askedAt'], limit: 1000 });
    await oneByOne(due, ({ id, data }) => follow(data, resources).finally(() => documents.delete(docIn(questionsPath, id))));
  },
};

/** The answer of the platform's terminal, as it is. If none comes, staff hear of that as of any other terminal. */
export async function whileAsked<Answer>(
  answer: Promise<Answer>,
  shopkey: string,
  asked: AskedMoney,
  { documents }: Resources,
  id = documents.newId(),
): Promise<Answer> {
  const path = docIn(askedPath(shopkey), id);
  // The money has moved all the same.
  const warn = (error: unknown) => console.error('Staff may be sent to a terminal in vain.', error);
  const noted = documents.set(path, asked).catch(warn);
  const isLost = await answer.then(
    () => false,
    error => !(error instanceof CloudError) || error.status === 'UNAVAILABLE',
  );
  await noted;
  if (!isLost) await documents.batch(batch => [path, refundCheckPath(shopkey, id)].forEach(each => batch.delete(each))).catch(warn);
  return answer;
}

/** The clock of the till that notes a payment may be slower than the one by which the terminal was asked. */
const SLOW_CLOCK_MS = 2 * MINUTE_MS;

/** Staff have looked at the terminal since, and noted by hand what it had taken. */
async function isNoted(shopkey: string, orders: string[], amount: number, askedAt: Stamp, { documents }: Resources) {
  const isByHand = ({ type, payResponse }: PaidEntry) => type === 'Card' && !payResponse?.eftPOSType;
  const tenders = await tendersOf(documents, shopkey, ['orders', 'array-contains-any', orders]);
  const earliest = Number(toDate(askedAt)) - SLOW_CLOCK_MS;
  const since = tenders.filter(tender => Number(toDate(tender.takenAt)) >= earliest && !isOff(tender));
  return since.some(({ entries }) => entries.every(isByHand) && sumOf(entries, ({ received }) => received) >= amount);
}

async function triesFor(shopkey: string, orders: string[], { documents }: Resources) {
  const waiting = await documents.list({ collection: askedPath(shopkey), limit: 100 });
  return waiting.filter(({ data }) => !data.refundOf && data.orders?.some(order => orders.includes(order)));
}

async function follow({ shopkey, id, askedAt }: Question, resources: Resources) {
  const { documents } = resources;
  const path = docIn(askedPath(shopkey), id);
  const asked = await documents.get(path);
  const { amount = 0, orders = [], refundOf, at = askedAt } = asked ?? {};
  const tender = isId(refundOf) ? await documents.get(tenderPath(shopkey, refundOf)) : undefined;
  // Of a purchase. The database takes thirty at a time.
  const bought = refundOf ? [] : orders.filter(isId).slice(0, 30);
  const isOpen = asked && !tender?.refunds?.[id] && !(bought.length && (await isNoted(shopkey, bought, amount, at, resources)));
  if (!isOpen) return documents.delete(path);

  // One message tells of them all.
  const tries = await triesFor(shopkey, bought, resources);
  const found = await ordersOf(documents, shopkey, (tender?.orders ?? orders).filter(isId));
  const ordernoArr = found.flatMap(order => order?.orderinfo.orderno ?? []);
  await documents.batch(batch => {
    batch.delete(path);
    for (const each of tries) batch.delete(docIn(askedPath(shopkey), each.id));
    const message = unansweredText([amount, ...tries.map(({ data }) => data.amount)], ordernoArr, !!refundOf);
    // Whoever takes payments sees to one that was lost, and must not hear of it every hour until an owner comes.
    if (refundOf) askForRefund(batch, shopkey, id, message);
    else tellStaff(batch, shopkey, `refund-${id}`, message);
    if (!tender?.entries?.[0]) return;
    const { entries, bill } = tender;
    const record = { ...foundRefund(entries[0], unsureKey(id), amount), result: 'UNKNOWN' };
    const refund = { amount: 0, record, ...(bill && { bill }), at: serverTime() };
    batch.merge(tenderPath(shopkey, refundOf!), { refunds: { [unsureKey(id)]: refund }, ...(bill && { news: true }) });
  });
}
