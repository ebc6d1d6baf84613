import { Injectable, NgZone } from '@angular/core';
import { Cloud } from '../cloud';
import type { Doc } from '../database/live';
import type { Reader, Sought } from './reader';

/**
 * Reads thousands of documents page by page, past the device's cache. `Database` would take in, index and store each of them,
 * which takes a till many seconds. Only the server answers, so writes that are still queued do not show.
 */
@Injectable({ providedIn: 'root' })
export class LongLists {
  private reader?: Reader;

  constructor(
    private readonly cloud: Cloud,
    private readonly zone: NgZone,
  ) {
    // On its way while its screen is drawn. What fails here is fetched again by the first list.
    import('./reader').catch(() => undefined);
  }

  async list<T>(sought: Sought<T>): Promise<Doc<T>[]> {
    const { readerFor } = await import('./reader');
    const read = (this.reader ??= readerFor(this.cloud));
    return this.zone.runOutsideAngular(() => read(sought));
  }
}
