import { Component } from '@angular/core';
import { serverTime } from '#platform';
import { backupMenuPath, backupPath, docIn, menuPath, shopPath, type Stamp, toDate } from '#records';
import { tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';

/** Keeps a batch well under the size that one request may have. */
const ITEMS_AT_ONCE = 200;

/** Copies of the shop's settings and of its menu, which the platform keeps. */
@Component({
  selector: 'app-backup',
  imports: [HubUiModule],
  templateUrl: './backup.component.html',
})
export class BackupComponent extends HubSection {
  protected timeOf(stamp?: Stamp) {
    return dateText(stamp, 'h:mm a, d/MMM/yyyy');
  }

  storebackup() {
    const { shopkey, shopoptions } = this.settings;
    return this.backUp(shopoptions.lastStorebackup, () =>
      this.db.transaction(async transaction => {
        transaction.set(backupPath(shopkey), (await transaction.get(shopPath(shopkey))) ?? {});
        transaction.update(shopPath(shopkey), { lastStorebackup: serverTime() });
      }),
    );
  }

  /** Each backup adds a whole set beside the earlier ones. Writes arrive in their order, so the stamp never comes before a copy. */
  menubackup() {
    const { db } = this;
    const { shopkey, shopoptions } = this.settings;
    return this.backUp(shopoptions.lastMenubackup, async () => {
      const items = await db.list({ collection: menuPath(shopkey) }, { serverOnly: true });
      for (let from = 0; from < items.length; from += ITEMS_AT_ONCE)
        await db.batch(writes => {
          for (const { data } of items.slice(from, from + ITEMS_AT_ONCE)) writes.set(docIn(backupMenuPath(shopkey), db.newId()), data);
        });
      await db.update(shopPath(shopkey), { lastMenubackup: serverTime() });
    });
  }

  private async backUp(last: Stamp | undefined, copy: () => Promise<void>) {
    const message = last ? `Lastest Backup: ${toDate(last)?.toString()}` : 'No backup';
    if (!(await this.questions.ask(messages => messages.confirm({ header: 'Backup Proceed', message, ok: 'Confirm' })))) return;
    const { messages } = this.questions;
    await messages.while(copy).catch(error => tellFailure(messages, 'The backup was not made.', error));
  }
}
