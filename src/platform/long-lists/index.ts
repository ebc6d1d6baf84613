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
import type { Query } from '#records';
import { Cloud } from '../cloud';
import { within } from '../patience';
import type { Doc } from '../database/live';
import { type QueryWords, toSdkQuery } from '../database/query';

const ANSWER_MS = 30_000;
/** Both clients build a query with the same words, but each has types of its own. */
const words = { collection, collectionGroup, limit, orderBy, query, startAfter, where } as unknown as QueryWords;

/**
 * Reads thousands of documents in one request, past the device's cache. `Database` would take in, index and store each of them,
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

  async list<T>(sought: Query<T>): Promise<Doc<T>[]> {
    const asked = toSdkQuery(this.client as never, sought, words);
    const { docs } = await this.zone.runOutsideAngular(() => within(ANSWER_MS, getDocs(asked)));
    return docs.map(doc => ({ id: doc.id, data: doc.data() as T }));
  }
}
