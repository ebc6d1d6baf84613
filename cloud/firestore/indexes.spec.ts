import { expect, it, onTestFinished, vi } from 'vitest';
import { startCloud } from '../server';
import { lackingEntry, type IndexFile } from './indexes';
import { parseQuery } from './query-parser';

const root = 'projects/p/databases/(default)/documents';
const is = (fieldPath: string, op = 'EQUAL') => ({ fieldFilter: { field: { fieldPath }, op, value: { stringValue: 'x' } } });
const all = (...filters: object[]) => ({ compositeFilter: { op: 'AND', filters } });
const any = (...filters: object[]) => ({ compositeFilter: { op: 'OR', filters } });
const newestFirst = [{ field: { fieldPath: 'date' }, direction: 'DESCENDING' }];
const since = is('date', 'GREATER_THAN');
const everywhere = [{ collectionId: 'order', allDescendants: true }];

const file: IndexFile = {
  indexes: ['shop', 'table'].map(first => ({
    collectionGroup: 'order',
    queryScope: 'COLLECTION',
    fields: [first, 'date'].map(fieldPath => ({ fieldPath, order: 'ASCENDING' })),
  })),
  fieldOverrides: [{ collectionGroup: 'order', fieldPath: 'paid', indexes: [{ order: 'DESCENDING', queryScope: 'COLLECTION' }] }],
};

it.each([
  { why: 'equalities alone', query: { where: all(is('a'), is('b', 'ARRAY_CONTAINS')) }, lacks: false },
  { why: 'a range and an order of one field', query: { where: since, orderBy: newestFirst }, lacks: false },
  { why: 'an order by the field that is fixed', query: { where: all(is('a'), is('date')), orderBy: newestFirst }, lacks: false },
  { why: 'a declared index', query: { where: all(is('shop'), since) }, lacks: false },
  { why: 'two indexes with the same ending', query: { where: all(is('table'), is('shop'), since) }, lacks: false },
  { why: 'a whole group', query: { from: everywhere }, lacks: false },
  { why: 'the other direction', query: { where: is('shop'), orderBy: newestFirst }, lacks: true },
  { why: 'one fixed field more', query: { where: all(is('shop'), is('state'), since) }, lacks: true },
  { why: 'an array in place of a value', query: { where: all(is('shop', 'ARRAY_CONTAINS'), since) }, lacks: true },
  { why: 'ranges of two fields', query: { where: all(is('total', 'LESS_THAN'), since) }, lacks: true },
  { why: 'one alternative of two', query: { where: all(any(is('shop'), is('uid')), since) }, lacks: true },
  { why: 'another collection', query: { from: [{ collectionId: 'bill' }], where: all(is('shop'), since) }, lacks: true },
  { why: 'a direction that an override has taken away', query: { where: is('paid', 'GREATER_THAN') }, lacks: true },
  { why: 'one field of a group', query: { from: everywhere, where: is('shop') }, lacks: true },
])('$why: lacks an index: $lacks', ({ query, lacks }) => {
  const parsed = parseQuery(root, root, { from: [{ collectionId: 'order' }], ...query });
  const lacking = lackingEntry(parsed, file);
  expect(!!lacking).toBe(lacks);
  if (lacking) expect(lackingEntry(parsed, { ...file, [lacking[0]]: [...(file[lacking[0]] ?? []), lacking[1]] })).toBeUndefined();
});

it('answers a query whose index is missing, and tells of it once', async () => {
  const cloud = await startCloud({ ownerToken: true });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  onTestFinished(() => cloud.close().then(() => warn.mockRestore()));
  const documents = cloud.firestore.project('p');
  documents.set('qrlink/a', { shopkey: 'cafe', do: 1, odd: 1 });
  for (const field of ['do', 'odd', 'odd']) {
    expect(documents.list({ collection: 'qrlink', where: [['shopkey', '==', 'cafe']], orderBy: [[field]] })).toHaveLength(1);
  }
  expect(cloud.firestore.missingIndexes.take()).toEqual([expect.stringContaining('"fieldPath":"odd"')]);
  expect(warn).toHaveBeenCalledOnce();
});
