import { type StoredTime, toDate } from '#records';
import { type BillDraft, linesTotal, type OrderDraft } from '#records/sale';
import { denied, invalid } from '../../../errors';
import { type Input, isObject } from '../../../input';
import { actsForPlatform, requireMember, uidOf } from '../../access';
import type { CloudFunction } from '../../function';
import { countOrder } from './count-order';
import { createOrder } from './create-order';
import { pricedLines } from './sent-lines';

/** What the platform owes a shop is worked out from these. The access rules keep them from a till's own writes too. */
const PLATFORMS_MARKS = ['charged', 'pspRef', 'storeSideFee', 'shoptip', 'uberOrderId'];

/** A staff order. The shop's people set prices and take money themselves, so their lines and payment mark stand. */
export const newOrder: CloudFunction = {
  async call(input, context) {
    const sent = input.object('orderdata');
    const detail = sent.object('detail');
    const shopkey = detail.id('shopkey');
    await requireMember(context, shopkey);
    await countOrder(input, context);
    if (claimsTooMuch(sent.object('orderinfo'), uidOf(context)) && !(await actsForPlatform(context)))
      throw denied("A shop cannot write the platform's marks, or another person's uid, on an order.");

    const ordertotal = linesTotal(pricedLines(detail));
    const { platetotal, surcharge } = sent.object('orderinfo').values;
    if ([platetotal, surcharge, detail.values['surcharge']].some(charge => Number(charge) < 0))
      throw invalid('A charge cannot be below zero.');
    const restore = <Part>(value: unknown) => withTimes(value, context.now) as Part;
    const orderdata: OrderDraft = {
      orderinfo: { ...restore<OrderDraft['orderinfo']>(sent.object('orderinfo').values), ordertotal },
      detail: { processdone: null, ...restore<OrderDraft['detail']>(detail.values) },
      itemstate: sent.has('itemstate') ? restore(sent.object('itemstate').values) : {},
      ...(sent.has('lineChanges') && { lineChanges: restore(sent.object('lineChanges').values) }),
    };
    const id = input.has('id') ? input.id('id') : context.documents.newId();
    const bill = input.has('bill') ? sentBill(input.object('bill'), context.now) : undefined;
    return createOrder({ id, orderdata, useshortno: input.values['useshortno'] === true, bill }, context);
  },
};

function claimsTooMuch({ values }: Input, uid: string | undefined) {
  const isNullOr = (name: string, allowed?: string) => values[name] == null || values[name] === allowed;
  return !isNullOr('paid', 'paid') || !isNullOr('piid') || !isNullOr('uid', uid) || PLATFORMS_MARKS.some(mark => mark in values);
}

/** Only what was paid, and for what, is taken from the device. */
function sentBill(bill: Input, now: Date): BillDraft {
  const { data, tbldata } = withTimes(bill.values, now) as BillDraft;
  if (![data, tbldata].every(list => Array.isArray(list) && list.length && list.every(isObject)))
    throw invalid('A bill needs its "data" and "tbldata".');
  return { id: bill.id('id'), data, tbldata };
}

/** JSON leaves maps of time stamps and of the mark for the server's time. */
function withTimes(value: unknown, now: Date): unknown {
  if (Array.isArray(value)) return value.map(element => withTimes(element, now));
  if (!isObject(value)) return value;
  if (value['_methodName'] === 'serverTimestamp') return now;
  if ('seconds' in value && 'nanoseconds' in value) return toDate(value as StoredTime);
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, withTimes(field, now)]));
}
