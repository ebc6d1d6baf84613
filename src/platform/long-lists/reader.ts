import * as sdk from 'firebase/firestore';
import {
  collection,
  collectionGroup,
  type Firestore,
  GeoPoint,
  getDocs,
  initializeFirestore,
  limit,
  orderBy,
  query,
  type QueryDocumentSnapshot,
  startAfter,
  Timestamp,
  where,
} from 'firebase/firestore/lite';
import { DOCUMENT_ID, type Query, withoutGaps } from '#records';
import type { Cloud } from '../cloud';
import { readFewer } from '../database/fewer';
import { within } from '../patience';
import type { Doc } from '../database/live';
import { type QueryWords, toSdkQuery } from '../database/query';

const ANSWER_MS = 30_000;
/** The cloud reads at most 3,000 documents for one request, and eight million characters. */
const PAGE_SIZE = 1000;
/** Both clients build a query with the same words, but each has types of its own. */
const words = { collection, collectionGroup, limit, orderBy, query, startAfter, where } as unknown as QueryWords;

/** Turns this client's time stamps and points into those of `Database`, which would refuse to write them. Changes `value` in place. */
function adopted(value: unknown): unknown {
  if (!value || typeof value !== 'object') return value;
  if (value instanceof Timestamp) return new sdk.Timestamp(value.seconds, value.nanoseconds);
  if (value instanceof GeoPoint) return new sdk.GeoPoint(value.latitude, value.longitude);
  // A reference leads to the whole client, and round in circles.
  if (!Array.isArray(value) && Object.getPrototypeOf(value) !== Object.prototype) return value;
  const fields = value as Record<string, unknown>;
  for (const key of Object.keys(fields)) fields[key] = adopted(fields[key]);
  return fields;
}

/** In the order of their ids, unless another is asked for. */
export type Reader = <T>(sought: Sought<T>) => Promise<Doc<T>[]>;
export type Sought<T> = Pick<Query<T>, 'collection' | 'group' | 'where' | 'orderBy'>;

export function readerFor({ app, address }: Cloud): Reader {
  const client: Firestore = initializeFirestore(app, address ? { host: `${address.host}:${address.port}`, ssl: address.ssl } : {});
  return async <T>(sought: Sought<T>) => {
    const all = toSdkQuery(client as never, { orderBy: [DOCUMENT_ID], ...sought } as Query<T>, words);
    const found: QueryDocumentSnapshot[] = [];
    const readPage = (size: number) =>
      within(ANSWER_MS, getDocs(query(all, ...(found.length ? [startAfter(found.at(-1))] : []), limit(size))));
    for (let most = PAGE_SIZE; ;) {
      const { result, size } = await readFewer(most, readPage);
      most = size;
      found.push(...result.docs);
      if (result.docs.length < size) return found.map(doc => ({ id: doc.id, data: withoutGaps(adopted(doc.data()) as T) }));
    }
  };
}
