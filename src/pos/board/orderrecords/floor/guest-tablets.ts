import { inject } from '@angular/core';
import { StoredLayout } from '#pos/entry/layout';
import { findTable, isEqual } from '#records';
import { findCell } from '#records/layout';
import { tellFailure } from '#ui';
import { boardKeys, type CheckoutLock } from '../board-keys';
import { BoardPart } from '../board-part';
import type { ListChoice } from '../list/list-choice';
import type { Floor } from './floor';

const RETRY_MS = 10_000;

/**
 * The tablets on which guests order at their tables. Staff lock and open them, and a table's own is locked while its bill is paid.
 * The till notes that, so it also opens the tablet after a restart or an outage.
 */
export class GuestTablets extends BoardPart {
  private readonly storedLayout = inject(StoredLayout);

  constructor(
    private readonly list: ListChoice,
    private readonly floor: Floor,
  ) {
    super();
  }

  toggleClientTabletOptions({ detail }: { detail: { checked: boolean } }) {
    return this.shop.change({ 'clienttablet_options.checkoutLock': detail.checked }, 'The setting');
  }

  /** Any other action than "lock" and "unlock" flips the lock. */
  async toggleClientTabletScreen(action?: string) {
    const cell = this.list.isTableSelected ? findTable(this.floor.gridTables, this.list.selectedtable) : undefined;
    if (cell) await this.store(cell.tblno, action === 'lock' || (action !== 'unlock' && !cell.clientTabletLock));
  }

  async toggleClientTabletScreen_all(locked: boolean) {
    if (!this.floor.gridTables.length) return this.screen.presentToast("Sorry, Couldn't find table datas");
    const message = locked ? 'All customer tablet will be locked.' : 'All customer tablet will open.';
    const ask = () => this.messages.confirm({ header: 'Customer Tablet Screen', message, ok: 'Confirm' });
    if (await this.screen.ask('customer tablets', ask)) await this.store('every', locked);
  }

  private async store(table: number | string, locked: boolean) {
    await this.storedLayout
      .lockTablets(this.shop.shopkey, table, locked)
      .catch(error => tellFailure(this.messages, `The tablet was not ${locked ? 'locked' : 'opened'}.`, error));
  }

  private async notedLocks() {
    const locks = await this.storage.get(boardKeys.checkoutLocks);
    return Array.isArray(locks) ? locks : [];
  }

  private async note(lock: CheckoutLock, isHeld: boolean) {
    const others = (await this.notedLocks()).filter(other => !isEqual(other, lock));
    this.storage.save(boardKeys.checkoutLocks, isHeld ? [...others, lock] : others);
  }

  /** The payment does not wait for it. A lock that fails stays noted, since only its answer may have been lost. */
  async lockTablet(table: number) {
    const { shopkey } = this.shop;
    this.screen.heldInView.release('tablet release');
    try {
      await Promise.all([this.note({ shopkey, table }, true), this.storedLayout.lockForCheckout(shopkey, table, true)]);
    } catch (error) {
      tellFailure(this.messages, "The table's tablet was not locked.", error);
    }
  }

  /** Those that this till has locked, and the selected table's whoever has locked it. */
  async releaseTablets() {
    const { shopkey } = this.shop;
    const cell = this.floor.selectedGridItem;
    if (cell?.clientTabletLock === 'checkout') await this.note({ shopkey, table: Number(cell.tblno) }, true);
    await this.release(true);
  }

  private async release(tellsFailure: boolean) {
    const inView = <T>(work: Promise<T>) => this.screen.heldInView.latest('tablet release', work);
    for (const lock of await inView(this.notedLocks())) {
      if (lock.shopkey !== this.shop.shopkey) continue;
      try {
        await inView(this.storedLayout.lockForCheckout(lock.shopkey, lock.table, false));
        await this.note(lock, false);
      } catch (error) {
        if (tellsFailure && findCell(this.floor.gridTables, lock.table)?.clientTabletLock === 'checkout')
          tellFailure(this.messages, "The table's tablet is still locked.", error);
        return this.screen.heldInView.after('tablet release', RETRY_MS, () => void this.release(false));
      }
    }
  }
}
