import { askedPath, collectionPath, type AskedMoney, docIn, MINUTE_MS, refundCheckPath, type Stamp, tenderPath } from '#records';
import { foundRefund, unansweredText, unsureKey } from '#records/tenders';
import { CloudError } from '../../../errors';
import { isId } from '../../../input';
import { serverTime } from '../../documents';
import type { Job, Resources, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { askForRefund, tellStaff } from '../../tell-staff';
import { ordersOf } from '../tenders/reading';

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

async function follow({ shopkey, id }: Question, resources: Resources) {
  const { documents } = resources;
  const path = docIn(askedPath(shopkey), id);
  const asked = await documents.get(path);
  const { amount = 0, orders = [], refundOf } = asked ?? {};
  const tender = isId(refundOf) ? await documents.get(tenderPath(shopkey, refundOf)) : undefined;
  const isOpen = asked && !tender?.refunds?.[id];
  if (!isOpen) return documents.delete(path);

  const found = await ordersOf(documents, shopkey, (tender?.orders ?? orders).filter(isId));
  const ordernoArr = found.flatMap(order => order?.orderinfo.orderno ?? []);
  await documents.batch(batch => {
    batch.delete(path);
    const message = unansweredText(Number(amount), ordernoArr, !!refundOf);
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
