import { serverTime } from '#platform';
import { backupMenuPath, backupPath, docIn, menuPath, shopPath, type Stamp, toDate } from '#records';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../../register.page';

/** Keeps a batch well under the size that one request may have. */
const ITEMS_AT_ONCE = 200;

export function backUpStore(page: RegisterPage) {
  const { db, shopkey } = page;
  return backUp(page, page.shopoptions.lastStorebackup, () =>
    db.transaction(async transaction => {
      transaction.set(backupPath(shopkey), (await transaction.get(shopPath(shopkey))) ?? {});
      transaction.update(shopPath(shopkey), { lastStorebackup: serverTime() });
    }),
  );
}

/** Each backup adds a whole set beside the earlier ones. Writes arrive in their order, so the stamp never comes before a copy. */
export function backUpMenu(page: RegisterPage) {
  const { db, shopkey } = page;
  return backUp(page, page.shopoptions.lastMenubackup, async () => {
    const items = await db.list({ collection: menuPath(shopkey) }, { serverOnly: true });
    for (let from = 0; from < items.length; from += ITEMS_AT_ONCE)
      await db.batch(writes => {
        for (const { data } of items.slice(from, from + ITEMS_AT_ONCE)) writes.set(docIn(backupMenuPath(shopkey), db.newId()), data);
      });
    await db.update(shopPath(shopkey), { lastMenubackup: serverTime() });
  });
}

async function backUp(page: RegisterPage, last: Stamp | undefined, copy: () => Promise<void>) {
  const message = last ? `Lastest Backup: ${toDate(last)?.toString()}` : 'No backup';
  if (!(await page.ask(messages => messages.confirm({ header: 'Backup Proceed', message, ok: 'Confirm' })))) return;
  await page.messages.while(copy).catch(error => tellFailure(page.messages, 'The backup was not made.', error));
}
