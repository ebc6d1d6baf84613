/*
 * Tests how orders follow their table when it is merged into another. Each test fills a project
 * with documents, changes a link or adds an order, waits until the runner is idle and then reads
 * at which table the orders stand. The waits matter, as the moves are made by triggers after the
 * write.
 */
import { expect, it } from 'vitest';
import type { Order, TableCell } from '#records';
import { line, menuItem, order, shop } from '#testing/records';
import { projectWith } from '../../services.fixture';

/**
 * Without a target the link has no merge fields at all, which is how the first test undoes a
 * merge. link(5, 4) leads table 5 to table 4.
 */
const link = (table: number, target?: number) => ({
  shopkey: 'cafe1',
  do: String(table),
  ...(target && { mergeTableNo: String(target), mergeTableKey: `t${target}` }),
});

/**
 * Dated now, so that the order falls within the time of the party now at the table.
 */
const ordered = (tableno: number, orderinfo = {}, detail = {}) => order({ tableno, orderdate: new Date() as never, orderinfo, detail });

const cafe = (documents: object) => {
  // Only table 4 has a name unlike its number, so 'Bar' on a moved order shows that the name was
  // looked up for the target.
  const gridSet = [4, 5].map(tblno => ({ tblno, name: tblno === 4 ? 'Bar' : '5' })) as TableCell[];
  return projectWith({ 'list/cafe1': shop({ gridSet }), 'list/cafe1/menu/latte': menuItem(), ...documents });
};

it("puts a table's orders on the bill of the party that it joins, and takes them off when the merge is undone and nothing is paid", async () => {
  const fromFive = { item: [line({ qrkey: 't5' })] };
  const { cloud, documents } = await cafe({
    'qrlink/t4': link(4),
    'qrlink/t5': link(5),
    'order/before': ordered(5),
    'order/paid': ordered(5),
    'order/moved': ordered(4, {}, { ...fromFive, tablenowas: 5, tableMoveCount: 1 }),
    ...Object.fromEntries(Array.from({ length: 20 }, (_, at) => [`order/four${at}`, ordered(4)])),
  });
  const tables = () => ['before', 'paid', 'phone', 'moved', 'four0'].map(id => documents.get<Order>(`order/${id}`)?.detail.tableno);
  documents.set('qrlink/t5', link(5, 4));
  await cloud.runner.idle();
  expect(documents.get<Order>('order/before')!.detail).toMatchObject({ tableno: 4, tablenowas: 5, tableName: 'Bar' });

  // Placed at table 4 already, but its line carries table 5's code, by which it can still go back.
  documents.set('order/phone', ordered(4, {}, fromFive));
  documents.set('list/cafe1/tenders/cash', { bill: null, orders: ['four0', 'paid'], entries: [] });
  await cloud.runner.idle();
  expect(tables()).toEqual([4, 4, 4, 4, 4]);
  // Undoing the merge sends 'before' and 'phone' back to 5. 'paid' stays at 4 because a payment
  // names it, and 'moved' because it has a table move of its own.
  documents.set('qrlink/t5', link(5));
  await cloud.runner.idle();
  expect(tables()).toEqual([5, 4, 5, 4, 4]);
});

// In the last case table 4 leads on to 5, so the order stays where it is instead of being passed
// back and forth.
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
