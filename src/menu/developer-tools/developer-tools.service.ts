import { inject, Injectable } from '@angular/core';
import { type DeveloperTools, GlobalVarService } from '#app';
import { Database } from '#platform';
import { type Shop, shopsPath } from '#records';
import { Messages, rich, tellFailure, type Wording } from '#ui';
import { clearImagePaths, copyShop, copyShopConfirm, type CopyTarget, doCopyMenus } from './shop-copy';
import { hasDuplicateCategory, payModeLines, surchargeByDayLines, surchargeLines, tableCountLines } from './surveys';

/** What the developer entries of the side menu do to the database. Every run reads afresh. */
@Injectable({ providedIn: 'root' })
export class DeveloperToolsService implements DeveloperTools {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly messages = inject(Messages).withDefaults({ toast: { color: 'light', duration: 2500 } });

  async copyShop(fromkey?: string, tokey?: string) {
    if (this.gv.user?.developer) await this.reporting(copyShop(this, fromkey, tokey));
  }

  copyShopConfirm(shop: Shop, source: string, keepPath: boolean) {
    return copyShopConfirm(this, shop, source, keepPath);
  }

  doCopyMenus(source: string, target: CopyTarget, keepPath: boolean) {
    return doCopyMenus(this, source, target, keepPath);
  }

  async menuImageRefCleaner() {
    const user = this.gv.user;
    if (user?.developer && user.shopkey) await this.reporting(clearImagePaths(this, user.shopkey));
  }

  dupcatCheck(showResult: boolean) {
    return this.survey(async shops => {
      const names = shops.filter(hasDuplicateCategory).map(shop => shop.name ?? '');
      names.forEach((name, at) => console.log(`${at + 1} ${name} -------------- has Duplicated category`));
      const options = names.map((label, value) => ({ label, value }));
      if (showResult) await this.messages.chooseAnd({ header: 'Dup-Cat Check', options, buttons: ['Cancel'] });
    });
  }

  surchargeAppliedShop() {
    return this.print(surchargeLines);
  }

  surchargeAppliedShopByDay() {
    return this.print(shops => surchargeByDayLines(shops, new Date().getDay(), 'with'));
  }

  noSurchargeShopByDay() {
    return this.print(shops => surchargeByDayLines(shops, new Date().getDay(), 'without'));
  }

  check_tableOrderPayMode(mode?: 1 | 2): Promise<void> {
    return this.survey(async shops => {
      const answer = await this.messages.alert({
        ...listing('tableOrderPayMode', shops, payModeLines(shops, mode)),
        buttons: [{ text: 'Search Card Only', value: 1 }, { text: 'Search Cach / Card', value: 2 }, 'Okay'],
      });
      if (typeof answer === 'number') await this.check_tableOrderPayMode(answer);
    });
  }

  check_noOfTables(listTables: boolean): Promise<void> {
    return this.survey(async shops => {
      const answer = await this.messages.alert({
        ...listing('Number of Tables', shops, tableCountLines(shops, listTables)),
        buttons: ['Display with Table List', 'Okay'],
      });
      if (answer === 'Display with Table List') await this.check_noOfTables(true);
    });
  }

  private print(linesOf: (shops: Shop[]) => string[]) {
    return this.survey(shops => linesOf(shops).forEach(line => console.log(line)));
  }

  private survey(tell: (shops: Shop[]) => void | Promise<void>) {
    const reading = this.db.list({ collection: shopsPath }, { serverOnly: true });
    return this.reporting(reading.then(shops => tell(shops.map(({ data }) => data))));
  }

  private async reporting(run: Promise<void>) {
    try {
      await run;
    } catch (error) {
      tellFailure(this.messages, 'Not completed.', error);
    }
  }
}

function listing(header: string, shops: Shop[], lines: Wording[]) {
  return { header, subHeader: `total shop: ${shops.length}`, message: rich`${lines}`, cssClass: 'text-left max-height' };
}
