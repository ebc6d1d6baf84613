// The calls with one request and one answer, which transactions and aggregations use.
import { denied, invalid } from '../errors';
import { aggregate, parseAggregations } from './aggregation';
import type { Client } from './client';
import { parseDocumentName } from './names';
import { parseQuery } from './query-parser';
import { toTimestamp } from './time';
import { asList, asObject } from './value-parser';
import { parseWrites } from './write-parser';

export interface Call {
  client: Client;
  /** The name in the address: the database's root or, for a query, the document above the collection. */
  parent: string;
  body: Record<string, unknown>;
}

const readTimeOf = ({ store }: Client) => toTimestamp(store.archive.clock.now());

async function allowedQuery({ client, parent }: Call, structuredQuery: unknown) {
  const query = parseQuery(client.store.root, parent, structuredQuery);
  await client.passReadSwitches(query.collection);
  if (!client.mayList(query)) throw denied();
  return query;
}

export const calls = {
  commit: ({ client, body }: Call) => client.commit(parseWrites(client.store.root, body['writes']), () => true),

  async batchGet({ client, body }: Call) {
    const { store } = client;
    const paths = [...new Set(asList(body['documents'], 'The documents of a read', 1000).map(name => parseDocumentName(store.root, name)))];
    await client.passReadSwitches(...paths);
    let size = 0;
    const documents = paths.map(path => {
      const document = store.get(path);
      if ((size += document?.size ?? 0) > client.bounds.sizeAtOnce) throw invalid('These documents are too large to be read at once.');
      return document;
    });
    if (!client.mayGet(paths)) throw denied();
    const readTime = readTimeOf(client);
    return documents.map((document, at) =>
      document ? { found: document.toWire(store.root), readTime } : { missing: `${store.root}/${paths[at]}`, readTime },
    );
  },

  async runQuery(call: Call) {
    const { store } = call.client;
    const documents = await call.client.runInTurns(await allowedQuery(call, call.body['structuredQuery']));
    const readTime = readTimeOf(call.client);
    return documents.length ? documents.map(document => ({ document: document.toWire(store.root), readTime })) : [{ readTime }];
  },

  async runAggregationQuery(call: Call) {
    const { aggregations, structuredQuery } = asObject(call.body['structuredAggregationQuery'], 'An aggregation query');
    const aggregateFields = await aggregate(call.client, await allowedQuery(call, structuredQuery), parseAggregations(aggregations));
    return [{ result: { aggregateFields }, readTime: readTimeOf(call.client) }];
  },
};
