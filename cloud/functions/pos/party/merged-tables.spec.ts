/*
 * Checks that orders end up on one bill when tables are merged, whether they were placed before
 * the merge or arrive after it. Tests write links and orders, let the triggers finish, then read
 * seats and cart keys.
 */
import { expect, it } from 'vitest';
import type { Order, TableCell, TableOrderCode } from '#records';
import { menuItem, order, shop } from '#testing/records';
import { projectWith } from '../../../services.fixture';

const link = (table: number, target?: number) => ({
  shopkey: 'cafe1',
  do: String(table),
  ...(target && { mergeTableNo: String(target), mergeTableKey: `t${target}` }),
});

const ordered = (tableno: number, orderinfo = {}) => order({ tableno, orderdate: new Date() as never, orderinfo });

const cafe = (documents: object) => {
  const gridSet = [4, 5].map(tblno => ({ tblno, name: tblno === 4 ? 'Bar' : '5' })) as TableCell[];
  return projectWith({ 'list/cafe1': shop({ gridSet }), 'list/cafe1/menu/latte': menuItem(), ...documents });
};

it('puts what stood at a table on the bill of the party that it joins, where it stays when they part', async () => {
  const { cloud, documents } = await cafe({ 'qrlink/t4': link(4), 'qrlink/t5': link(5), 'order/a': ordered(5), 'order/b': ordered(4) });
  await cloud.runner.idle();
  documents.set('qrlink/t5', link(5, 4));
  await cloud.runner.idle();
  // Without a target the link's trigger returns at once, so order a is not sent back to table 5.
  documents.set('qrlink/t5', link(5));
  await cloud.runner.idle();
  expect(documents.get<Order>('order/a')!.detail).toMatchObject({ tableno: 4, tablenowas: 5, tableName: 'Bar' });
  expect(documents.get<Order>('order/b')!.detail).not.toHaveProperty('tablenowas');
});

it('leaves nobody waiting for the others at the cart of a table that is put to another', async () => {
  const { cloud, documents } = await cafe({ 'qrlink/t4': link(4), 'qrlink/t5': link(5) });
  documents.update('list/cafe1', { setTableorderPassword: true });
  for (const table of [4, 5]) documents.set(`list/cafe1/tableOrder/${table}`, { pwd: '1', cartKey: table });
  documents.set('qrlink/t5', link(5, 4));
  await cloud.runner.idle();
  // Each key starts as the table's own number, so a different one shows that the cart was given a
  // new key.
  const isOpen = (table: number) => documents.get<TableOrderCode>(`list/cafe1/tableOrder/${table}`)!.cartKey === table;
  expect([4, 5].map(isOpen)).toEqual([true, false]);
});

// Table 5 leads to 4 in each row. Where 4 leads back to 5, the order stays, or it would go to and
// fro for ever. The unchecked one moves only once it has been checked, as until then it has no
// seat to judge.
it.each([
  { why: 'a till that had not heard of the merge', links: { 'qrlink/t5': link(5, 4) }, tableno: 4 },
  { why: "a guest's phone, which wrote it itself", links: { 'qrlink/t5': link(5, 4) }, orderinfo: { unchecked: true }, tableno: 4 },
  { why: 'a till, where two tables lead to each other', links: { 'qrlink/t5': link(5, 4), 'qrlink/t4': link(4, 5) }, tableno: 5 },
])('an order for table 5 stands at table $tableno when it comes late from $why', async ({ links, orderinfo, tableno }) => {
  const { cloud, documents } = await cafe(links);
  documents.set('order/late', ordered(5, orderinfo));
  await cloud.runner.idle();
  expect(documents.get<Order>('order/late')!.detail.tableno).toBe(tableno);
});
