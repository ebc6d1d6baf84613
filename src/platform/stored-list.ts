import type { DeviceStorage, StorageKey } from './device-storage';
import { Turns } from './turns';

/** A list that the device remembers. Each change is made on what is stored by then, as another tab may have changed it too. */
export class StoredList<Entry> {
  private readonly turns = new Turns();

  /** Entries that are not `isCurrent` any more are dropped. */
  constructor(
    private readonly storage: DeviceStorage,
    private readonly key: StorageKey<Entry[]>,
    private readonly isCurrent: (entry: Entry) => boolean = () => true,
  ) {}

  read(): Promise<Entry[]> {
    return this.change(list => list);
  }

  /** Gives the list as it is then. Fails when the device refuses to store it, as a full one does. */
  change(edit: (list: Entry[]) => Entry[]): Promise<Entry[]> {
    return this.turns.take(this.key.name, async () => {
      const stored = await this.storage.get(this.key);
      const before = Array.isArray(stored) ? stored : [];
      const after = edit(before.filter(entry => this.isCurrent(entry)));
      const isSame = after.length === before.length && after.every((entry, at) => entry === before[at]);
      if (!isSame) await (after.length ? this.storage.set(this.key, after) : this.storage.remove(this.key));
      return after;
    });
  }
}
