import { Injectable, NgZone } from '@angular/core';
import {
  collection,
  collectionGroup,
  type Firestore,
  getDocs,
  initializeFirestore,
  limit,
  orderBy,
  query,
  startAfter,
  where,
} from 'firebase/firestore/lite';
import { DOCUMENT_ID, type Query } from '#records';
import { Cloud } from '../cloud';
import { within } from '../patience';
import type { Doc } from '../database/live';
import { type QueryWords, toSdkQuery } from '../database/query';

const ANSWER_MS = 30_000;
/** The cloud reads at most 3,000 documents for one request. */
const PAGE_SIZE = 2000;
/** Both clients build a query with the same words, but each has types of its own. */
const words = { collection, collectionGroup, limit, orderBy, query, startAfter, where } as unknown as QueryWords;

/**
 * Reads thousands of documents page by page, past the device's cache. `Database` would take in, index and store each of them,
 * which takes a till many seconds. Only the server answers, so writes that are still queued do not show.
 */
@Injectable({ providedIn: 'root' })
export class LongLists {
  private readonly client: Firestore;

  constructor(
    { app, address }: Cloud,
    private readonly zone: NgZone,
  ) {
    this.client = initializeFirestore(app, address ? { host: `${address.host}:${address.port}`, ssl: address.ssl } : {});
  }

  /** In the order of their ids. */
  async list<T>(sought: Pick<Query<T>, 'collection' | 'where'>): Promise<Doc<T>[]> {
    const found: Doc<T>[] = [];
    for (;;) {
      const last = found.at(-1);
      const page = await this.read<T>({ ...sought, orderBy: [DOCUMENT_ID], startAfter: last && [last.id], limit: PAGE_SIZE });
      found.push(...page);
      if (page.length < PAGE_SIZE) return found;
    }
  }

  private async read<T>(sought: object): Promise<Doc<T>[]> {
    const asked = toSdkQuery(this.client as never, sought as Query<T>, words);
    const { docs } = await this.zone.runOutsideAngular(() => within(ANSWER_MS, getDocs(asked)));
    return docs.map(doc => ({ id: doc.id, data: doc.data() as T }));
  }
}
