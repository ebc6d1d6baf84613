import type { OptionSet } from '#records';
import { modal } from '#ui';
import { SoldoutComponent } from '../../soldout/soldout.component';
import type { AddmenuPage } from '../addmenu.page';
import { editedFields } from '../edits';
import { optionsRecord } from '../record';
import { problemOf } from './sets';

const soldoutModal = modal(async () => SoldoutComponent, { cssClass: 'panel_modal wide max_height' });

/** Ends the editing too, unless that would throw away something that was typed. */
export async function openSoldoutRelated(page: AddmenuPage, selectedChoice: string) {
  const { item, menukey, sets, shopkey: key } = page;
  if (!key) return;
  const menus = (page.menus ?? []).map(other => (menukey && other.id === menukey ? { ...other, name: item.name, options: sets } : other));
  // Half-made sets must not reach customers: the item's stored ones are then marked like any other's.
  const unsaved = new Map<string, OptionSet[]>(menukey && !sets.some(problemOf) ? [[menukey, optionsRecord(sets)]] : []);
  const inputs = { menus, selectedChoice, key, unsaved };
  const { data: stored, role } = await page.dialogs.open(page.held, soldoutModal, inputs);
  if (role !== 'confirm') return;

  page.menuChanged = true;
  const ownOptions = menukey && stored?.get(menukey);
  if (ownOptions) page.snapshot.options = ownOptions;
  if (editedFields(page).length) page.presentToast('The choices are updated. Your other changes are not saved yet.');
  else page.close(false);
}
