import { checksPath, docIn, refundCheckPath } from '#records';
import { serverTime, type Writer } from './documents';
import { type Resources, trySpend } from './function';

/** Every board shows it until somebody has tapped "OK". A later message under the same id takes its place. */
export const tellStaff = <Done>(writer: Writer<Done>, shopkey: string, id: string, message: string) =>
  writer.set(docIn(checksPath(shopkey), id), { message, createdDate: serverTime() });

/** Once a day, for what somebody can cause again and again: each time would put the message back on the boards. */
export async function tellStaffDaily(shopkey: string, id: string, message: string, context: Pick<Resources, 'limits' | 'documents'>) {
  if (await trySpend(context.limits, 'notices to staff', shopkey, id)) await tellStaff(context.documents, shopkey, id, message);
}

/** Only who may refund can tick this off, and the refund does. */
export const askForRefund = <Done>(writer: Writer<Done>, shopkey: string, id: string, message: string, sentBack?: number) =>
  writer.set(refundCheckPath(shopkey, id), { message, createdDate: serverTime(), isRefund: true, sentBack });

/** Of somebody whom staff are told about. People write their own names, and one could say that some order is paid. */
export const plainName = (name: unknown) =>
  typeof name === 'string'
    ? name
        .replace(/[^\p{L} '-]/gu, '')
        .trim()
        .slice(0, 30)
    : '';
