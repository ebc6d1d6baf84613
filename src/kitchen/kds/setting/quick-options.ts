import { deleteField } from '#platform';
import { type Changes, type Shop, shopPath } from '#records';
import { popover, tellFailure } from '#ui';
import { watchNewOrder } from '../feed';
import type { KdsPage } from '../kds.page';
import { optionChanges, type KitchenOptions, optionsOf } from './options';

export const settingPopover = popover(() => import('./setting.component').then(m => m.SettingComponent), { cssClass: 'wider' });

export async function openQuickoption(page: KdsPage, event?: Event) {
  const { shopkey, gv } = page;
  if (!shopkey || page.loading_getdata) return;
  const opened = optionsOf(page.shop.KDS_options);
  const { data: chosen } = await page.dialogs.open(page.heldInView, settingPopover, { options: opened }, { event });
  if (!chosen) return;

  const changes: Changes<Shop> = optionChanges(opened, chosen);
  if (!!gv.printAddlInfos !== !!opened.printAddlInfos) changes['KDS_options.printAddlInfos'] = gv.printAddlInfos || deleteField();
  const before = page.options;
  takeOptions(page, chosen);
  try {
    if (Object.keys(changes).length) await page.db.update(shopPath(shopkey), changes);
  } catch (error) {
    takeOptions(page, before);
    tellFailure(page.messages, 'The options were not saved.', error);
  }
}

export function takeOptions(page: KdsPage, options: KitchenOptions) {
  page.options = options;
  if (!options.itemcontrol) page.endDuplicateFilter();
  watchNewOrder(page);
}
