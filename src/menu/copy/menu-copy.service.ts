import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database } from '#platform';
import { type MenuItem, menuItemPath, menuPath, storedMenuItem } from '#records';
import { Messages, orderBy, tellFailure } from '#ui';
import { withoutImagePaths } from './image-paths';

/** Four capitals or digits, which tell a copy from its source in the same shop. */
const randomTag = () => Array.from(crypto.getRandomValues(new Uint8Array(4)), byte => (byte % 36).toString(36).toUpperCase()).join('');

/** Copies menu items between the shops that a developer looks after. Nothing else of either shop changes. */
@Injectable({ providedIn: 'root' })
export class MenuCopyService {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });

  async copyto(item: MenuItem, shopkey: string) {
    const target = await this.chooseShop('Copy this to another shop');
    if (!target) return;
    if (target === shopkey) return void this.messages.toast('Please select another shop');
    await this.report(async () => {
      await this.addCopies([item], target);
      return `Copied to ${target}`;
    });
  }

  async copytocategory(category: string, shopkey: string) {
    const target = await this.chooseShop('Copy menus of this category to another shop');
    if (!target) return;
    const sameShop = target === shopkey;
    const warning = { header: 'WARING', message: 'ARE YOU COPYING TO SAME STORE', cssClass: 'red', ok: 'Proceed' };
    if (sameShop && !(await this.messages.confirm(warning))) return;
    await this.report(async () => {
      const query = { collection: menuPath(shopkey), where: [['category', '==', category]] } as const;
      const stored = await this.db.list(query, { serverOnly: true });
      const items = stored.map(({ data }) => (sameShop ? { ...data, name: `${data.name} ${randomTag()}` } : data));
      await this.addCopies(items, target);
      return `Copied to ${target} ${items.length} menus`;
    });
  }

  private chooseShop(header: string) {
    const user = this.gv.user;
    const shops = user?.shoplist?.length ? orderBy(user.shoplist, 'shopname') : [{ shopkey: user?.shopkey, shopname: user?.shopname }];
    const options = shops.flatMap(({ shopkey, shopname }) => (shopkey ? [{ label: shopname ?? shopkey, value: shopkey }] : []));
    return this.messages.choose({ header, message: 'Selec a shop below', options, ok: 'Copy' });
  }

  private addCopies(items: MenuItem[], shopkey: string) {
    return this.db.batch(writes => {
      for (const item of items) writes.set(menuItemPath(shopkey, this.db.newId()), withoutImagePaths(storedMenuItem(item)));
    });
  }

  private async report(copy: () => Promise<string>) {
    try {
      this.messages.toast(await this.messages.while(copy));
    } catch (error) {
      tellFailure(this.messages, 'Nothing was copied.', error);
    }
  }
}
