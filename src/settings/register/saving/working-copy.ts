import { computed, signal } from '@angular/core';
import { type Database, Held, isUnreachable, unlessSilent } from '#platform';
import { type Shop, shopPath, withPricesShown } from '#records';
import { type ShopSettings, withChanges, withDefaults } from '#records/settings';
import { type Messages, tellFailure, tellIfQueued } from '#ui';
import type { ShopChanges } from './changes';
import { type SaveGroup, type SaveGroupName, saveGroups } from './save-groups';

/** The pauses before a group's failed write is tried again. After the last, its switches go back. */
const RETRY_PAUSES_MS = [1000, 3000, 10_000];
const NOT_SAVED = 'The setting was not saved.';

interface Unsaved {
  path: string;
  value: unknown;
  group: SaveGroupName;
}

const changesOf = (unsaved: Unsaved[]) => Object.fromEntries(unsaved.map(({ path, value }) => [path, value])) as ShopChanges;

/**
 * One shop's settings as the hub shows them: what is stored, under the changes that are yet to be written.
 * Only what was changed here is written, so it undoes nothing that was set elsewhere. It finishes its writes after the page has gone.
 */
export class WorkingCopy {
  private readonly stored = signal<Shop>({});
  private readonly unsaved = signal<Unsaved[]>([]);
  private readonly writing = new Set<SaveGroupName>();
  private readonly timers = new Held();

  private readonly shop = computed(() => withChanges(this.stored(), changesOf(this.unsaved())));
  readonly settings = computed(() => withDefaults(this.shop()));
  readonly isSaving = computed(() => this.unsaved().length > 0);

  constructor(
    readonly shopkey: string,
    private readonly db: Database,
    private readonly messages: Messages,
  ) {}

  follow(shop: Shop) {
    this.stored.set(shop);
  }

  /** Shows plain values now, and writes them with their group. */
  change(group: SaveGroupName, wanted: ShopChanges) {
    if (!this.shopkey) return;
    const changes = withPricesShown(this.shop(), wanted);
    this.forget(changes);
    this.unsaved.update(unsaved => [...unsaved, ...Object.entries(changes).map(([path, value]) => ({ path, value, group }))]);
    this.timers.after(group, saveGroups[group].quietMs, () => void this.writeGroup(group));
  }

  /** Writes at once, and tells `ifStored` afterwards. A refusal is told too, and answers false. */
  async save(wanted: ShopChanges, ifStored?: string): Promise<boolean> {
    const changes = withPricesShown(this.shop(), wanted);
    this.forget(changes);
    if (!Object.keys(changes).length) return true;
    try {
      tellIfQueued(this.messages, await this.db.update(shopPath(this.shopkey), changes), ifStored);
      return true;
    } catch (error) {
      tellFailure(this.messages, NOT_SAVED, error);
      return false;
    }
  }

  /** Ends every quiet period. */
  async flush() {
    await Promise.all([...new Set(this.unsaved().map(({ group }) => group))].map(group => this.writeGroup(group)));
  }

  /** The latest word on a field holds, whichever group or alert it comes from. */
  private forget(changes: ShopChanges) {
    this.unsaved.update(unsaved => unsaved.filter(({ path }) => !(path in changes)));
  }

  private async writeGroup(group: SaveGroupName, failures = 0): Promise<void> {
    this.timers.release(group);
    const sent = this.unsaved().filter(change => change.group === group);
    if (!sent.length || this.writing.has(group)) return;

    this.writing.add(group);
    try {
      await this.write(changesOf(sent), saveGroups[group]);
    } catch (error) {
      if (failures < RETRY_PAUSES_MS.length) {
        if (!failures) this.messages.toast('The setting is not saved yet. Trying again…', { color: 'danger' });
        return this.timers.after(group, RETRY_PAUSES_MS[failures], () => void this.writeGroup(group, failures + 1));
      }
      tellFailure(this.messages, NOT_SAVED, error);
    } finally {
      this.writing.delete(group);
    }
    this.unsaved.update(unsaved => unsaved.filter(change => !sent.includes(change)));
    if (!this.timers.has(group)) await this.writeGroup(group);
  }

  private async write(changes: ShopChanges, { completes = [] }: SaveGroup) {
    const lackedBy = (shop: Shop) => completes.filter(field => shop[field] == null && !(field in changes));
    const isCompleted = !this.db.offline && lackedBy(this.stored()).length > 0 && (await this.writeCompleted(changes, lackedBy));
    const outcome = isCompleted ? 'stored' : await this.db.update(shopPath(this.shopkey), changes);
    // The live shop hears of these two a moment later, and the switch must not jump back meanwhile.
    if (isCompleted || outcome === 'queued') this.stored.update(shop => withChanges(shop, changes));
    tellIfQueued(this.messages, outcome);
  }

  /** What the shop lacks may be just what somebody else is setting, so the stored shop decides. False when the server is away. */
  private async writeCompleted(changes: ShopChanges, lackedBy: (shop: Shop) => (keyof ShopSettings)[]): Promise<boolean> {
    const path = shopPath(this.shopkey);
    let isWanted = true;
    const writing = this.db.transaction(async transaction => {
      const shop = (await transaction.get(path)) ?? {};
      const shown = withDefaults(shop);
      if (isWanted) transaction.update(path, { ...Object.fromEntries(lackedBy(shop).map(field => [field, shown[field]])), ...changes });
      return true;
    });
    const isStored = await unlessSilent(writing).catch(error => {
      if (!isUnreachable(error)) throw error;
    });
    isWanted = false;
    return !!isStored;
  }
}
