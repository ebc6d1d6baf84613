/*
 * Checks which changes of an order or a bill make the stored reports of its day be thrown away,
 * and what stays of them. Each case stores the old record, lets the triggers settle, puts six
 * reports beside it, then writes or deletes the record and looks at what is left. The reports sit
 * on both sides of the rules: the sale's own day, a neighbouring day, and two months.
 */
import { expect, it } from 'vitest';
import { line, order } from '#testing/records';
import { projectWith } from '../../services.fixture';

/**
 * Months count from zero in `Date.UTC`, so the 3 is April: `april(10, 4)` is 04:00 UTC on 10 April
 * 2024.
 */
const april = (day: number, hour: number) => new Date(Date.UTC(2024, 3, day, hour));
const OWN_DAY = april(10, 4);
const placedAt = april(10, 12);

/**
 * `detail` is merged last, so a case can add to it but `processdone` stays true.
 */
const placed = (fields: Parameters<typeof order>[0] = {}) =>
  order({ orderdate: placedAt as never, paid: 'paid', ...fields, detail: { ...fields.detail, processdone: true } });
/**
 * `fields` replace whole parts of the bill, while `payment` changes only its single payment. The
 * bill's day is found by `createdDate`, 13:00, not by the order's 12:00.
 */
const bill = (fields: object = {}, payment: object = {}) => ({
  shopkey: 'cafe1',
  createdDate: april(10, 13),
  orderkeyArr: ['a'],
  ordernoArr: ['1'],
  stateArr: [0],
  tbldata: [placed()],
  data: [{ item: [line()], paydone: true, paid: [{ type: 'Cash', received: 5, change: 0.5, ...payment }] }],
  ...fields,
});

// A case without `after` deletes the record, and one without `before` creates it.
it.each<{ why: string; before?: object; after?: object; recounts: boolean; path?: string; status?: number }>([
  { why: 'an order is paid the day after', before: placed({ paid: null }), after: placed(), recounts: true },
  { why: 'a paid order is voided', before: placed(), after: placed({ shopkey: 'cc_cafe1' }), recounts: true },
  { why: 'a paid order is cancelled', before: placed(), after: placed({ state: -1 }), recounts: true },
  { why: 'an online payment is refunded', before: placed(), after: placed({ orderinfo: { refundamount: 2 } }), recounts: true },
  {
    why: 'an order is put right that could not be read',
    before: { ...placed(), detail: { shopkey: 'cafe1', state: 0 } },
    after: placed(),
    recounts: true,
  },
  { why: 'only the state of an order changes', before: placed({ state: 3 }), after: placed({ state: 0 }), recounts: false },
  { why: 'an unpaid order is voided', before: placed({ paid: null }), after: placed({ paid: null, shopkey: 'cc_cafe1' }), recounts: false },
  { why: 'a bill is refunded', path: 'bill/a', before: bill(), after: bill({}, { refunded: 4 }), recounts: true },
  { why: 'a bill is paid anew on another day', path: 'bill/a', before: bill(), after: bill({ createdDate: april(14, 9) }), recounts: true },
  {
    why: 'a bill is moved here from another day',
    path: 'bill/a',
    before: bill({ createdDate: april(2, 9) }),
    after: bill(),
    recounts: true,
  },
  { why: 'a bill is deleted', path: 'bill/a', before: bill(), recounts: true },
  { why: 'forgotten money gets its bill', path: 'bill/left-cafe1-t', after: bill(), recounts: true },
  { why: 'a void bill is deleted', path: 'bill/a', before: bill({ shopkey: 'cc_cafe1' }), recounts: false },
  { why: 'a bill is only looked after', path: 'bill/a', before: bill(), after: bill({ updatedDate: april(11, 9) }), recounts: false },
  { why: 'nobody has approved the shop', before: placed({ paid: null }), after: placed(), status: 0, recounts: false },
])('has a stored day counted anew: $recounts, when $why', async ({ before, after, recounts, path = 'order/a', status = 6 }) => {
  const figures = { ordertypes: {}, todayCash: 4.5 };
  const { cloud, documents } = await projectWith({ ...(before && { [path]: before }), 'list/cafe1': { status } });
  // The triggers of the first writes must finish before any report exists, or they could remove
  // reports that the tested change should have left.
  await cloud.runner.idle();
  // For the order at 12:00 on the 10th, a day is its own if it starts after 11:00 on the 9th and
  // no later than the sale. So `own` and `twice` match, `next` does not, and `elsewhere` goes only
  // because of `otherHours`.
  const reports = {
    'report/cafe1/daily/own': { startdate: OWN_DAY, ...figures, cashupDate: april(10, 22), totalamount_drawer: 202 },
    'report/cafe1/daily/twice': { startdate: april(10, 5), ...figures },
    'report/cafe1/daily/elsewhere': { startdate: april(11, 4), ...figures, otherHours: 1 },
    'report/cafe1/daily/next': { startdate: april(11, 4), ...figures },
    'report/cafe1/monthly/april': { monthkey: '4/2024' },
    'report/cafe1/monthly/march': { monthkey: '3/2024' },
  };
  for (const [report, stored] of Object.entries(reports)) documents.set(report, stored);
  if (after) documents.set(path, after);
  else documents.delete(path);
  await cloud.runner.idle();

  const ids = (kind: string) => documents.list({ collection: `report/cafe1/${kind}` }).map(({ id }) => id);
  expect([ids('daily'), ids('monthly')]).toEqual(
    recounts
      ? [['next', 'own'], ['march']]
      : [
          ['elsewhere', 'next', 'own', 'twice'],
          ['april', 'march'],
        ],
  );
  const kept = { startdate: OWN_DAY, cashupDate: april(10, 22), totalamount_drawer: 202 };
  // The cash-up keeps `own` alive: it loses its counted figures but not the drawer's total, while
  // `twice` has no cash-up and is deleted.
  expect(documents.get('report/cafe1/daily/own')).toEqual(recounts ? kept : { ...kept, ...figures });
});
