import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database, type Doc, keepWatching, type Release, within } from '#platform';
import { type DisplayMode, type TvDisplay, tvPath, tvsPath } from '#records/screens';

/** Whoever pairs a TV waits in front of it. */
const ANSWER_MS = 20_000;

/** A shop's TVs. One that is not the shop's yet is reached only through the function `connectTv`, which limits guesses. */
@Injectable({ providedIn: 'root' })
export class TvDisplays {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);

  follow(shopkey: string, next: (tvs: Doc<TvDisplay>[]) => void): Release {
    const inPresentForm = (tv: Doc<TvDisplay>): Doc<TvDisplay> =>
      tv.data.display_mode === 'waitlist' ? { id: tv.id, data: { ...tv.data, display_mode: 'wait' } } : tv;
    return keepWatching(
      this.db,
      { collection: tvsPath, where: [['shopkey', '==', shopkey]] },
      { next: ({ docs }) => next(docs.map(inPresentForm)) },
    );
  }

  /** The `uuid` of the TV that shows this pin. */
  find(shopkey: string, pincode: string): Promise<string | undefined> {
    return this.connectTv({ action: 'find', shopkey, pincode });
  }

  /** Takes a TV that is free, or that another shop of the person's has. False when there is no such TV. */
  async addAndroidTV(shopkey: string, uuid: string, name: string): Promise<boolean> {
    return !!(await this.connectTv({ action: 'claim', shopkey, uuid, name, connect_date: new Date().toString() }));
  }

  setMode(id: string, display_mode: DisplayMode) {
    return this.db.update(tvPath(id), { display_mode });
  }

  release(id: string, { keepName = false } = {}) {
    return this.db.update(tvPath(id), { shopkey: '', display_mode: '', ...(!keepName && { name: '' }) });
  }

  private async connectTv(request: object): Promise<string | undefined> {
    return (await within(ANSWER_MS, this.functions.call<{ uuid?: string }>('connectTv', request))).uuid;
  }
}
