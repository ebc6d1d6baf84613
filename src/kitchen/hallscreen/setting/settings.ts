import type { ListedItem } from '#menu/listing';
import type { Hall } from '#pos/board';
import { type HallCategory, menuItemPath } from '#records';
import { askOnce, rich, tellFailure, tellIfQueued } from '#ui';
import { categoryFields, currentSetting, saveHallSetting, typedCategories } from '../../serving/hall-setting';
import type { HallscreenPage } from '../hallscreen.page';
import type { EditedSetting } from './hall-setting.component';

export function settingToEdit({ hallLists, hallShopCate }: Hall): EditedSetting {
  const { hallOrdertype, hallTableSet } = hallLists.scope;
  return { hallOrdertype, hallShopCate, hallTableSet };
}

export function settingToSave({ hallOrdertype, hallShopCate, hallTableSet }: EditedSetting) {
  const names = (isMeant: (category: HallCategory) => boolean) => hallShopCate.filter(isMeant).map(({ name }) => name);
  return { priorityCat: names(({ priority }) => priority), delistCat: names(({ selected }) => !selected), hallOrdertype, hallTableSet };
}

/** Unlike the rest of the panel, this holds for the whole shop and at once. */
export async function offMustHallScreenMenu({ held, messages, db, shopkey }: HallscreenPage, item: ListedItem) {
  const mustHallScreen = await askOnce(held, 'menu item', () =>
    messages.sheet({
      header: 'Individual Hall Screen',
      buttons: [{ text: 'Priority *', value: 'priority' }, { text: 'ON', value: true }, { text: 'Off', value: false }, 'Cancel'],
    }),
  );
  if (mustHallScreen === undefined || mustHallScreen === 'Cancel') return;
  try {
    const outcome = await db.update(menuItemPath(shopkey, item.id), { mustHallScreen });
    tellIfQueued(messages, outcome, 'Changes will be applied from next orders.');
  } catch (error) {
    tellFailure(messages, 'The item was not changed.', error);
  }
}

export async function showHallSetting(page: HallscreenPage) {
  const reference = { placeholder: 'Reference field', value: page.parent?.shop.categories.map(({ name }) => name).join(',') };
  const fields = { ...categoryFields(await currentSetting(page)), reference };
  const answer = await askOnce(page.held, 'setting', () =>
    page.messages.form({
      header: 'Hall Setting',
      message: rich`<b>1. Set Priority Categoires<br>2. Set Delist Categories &nbsp; </b><br>3. Reference`,
      fields,
      buttons: ['Cancel', 'Done'],
    }),
  );
  if (answer) await saveHallSetting(page, typedCategories(answer.values));
}
