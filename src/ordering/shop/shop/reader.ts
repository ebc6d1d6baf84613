import { inject } from '@angular/core';
import { Database, isUnreachable } from '#platform';
import { menuOf, menuPath, shopPath } from '#records';
import type { ShopState } from './shop-state';

/**
 * Reads a shop's document and its menu. Without a connection, what was read before on this page will do.
 * Whoever edits the menu then gets the device's copy, which holds the edits that are still queued.
 */
export class ShopReader {
  private readonly db = inject(Database);
  private readonly known = new Map<string, unknown>();

  constructor(private readonly at: ShopState) {}

  shop() {
    const path = shopPath(this.at.key);
    return this.read(path, this.keepsCopy ? this.db.current(path) : this.db.get(path, { serverOnly: true }));
  }

  menu() {
    const query = menuOf(this.at.key);
    return this.read(query.collection, this.keepsCopy ? this.db.currentList(query) : this.db.list(query, { serverOnly: true }));
  }

  /** A cache that lives in memory keeps only what a live query covers. */
  keepCopy() {
    const { held, key } = this.at;
    if (this.keepsCopy) return;
    const error = (error: Error) => {
      console.warn('Edits made without a connection will show only later.', error);
      held.release('menuCopy');
    };
    held.open('menuCopy', () => this.db.watch({ collection: menuPath(key) }, { next: () => undefined, error }));
  }

  private get keepsCopy() {
    return this.at.held.has('menuCopy');
  }

  private async read<T>(path: string, reading: Promise<T>): Promise<T> {
    try {
      this.known.set(path, await reading);
    } catch (error) {
      if (!isUnreachable(error) || !this.known.has(path)) throw error;
    }
    return this.known.get(path) as T;
  }
}
