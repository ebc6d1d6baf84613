import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { ListedItem } from '#menu/listing';
import { Database, type Held } from '#platform';
import type { Hall } from '#pos/board';
import { type HallCategory, menuItemPath } from '#records';
import { askOnce, Messages, rich, tellFailure, tellIfQueued } from '#ui';
import { categoryFields, HallSettings, typedCategories } from '../../serving/hall-settings';
import type { EditedSetting } from './hall-setting.component';

function settingToEdit({ hallLists, hallShopCate }: Hall): EditedSetting {
  const { hallOrdertype, hallTableSet } = hallLists.scope;
  return { hallOrdertype, hallShopCate, hallTableSet };
}

function settingToSave({ hallOrdertype, hallShopCate, hallTableSet }: EditedSetting) {
  const names = (isMeant: (category: HallCategory) => boolean) => hallShopCate.filter(isMeant).map(({ name }) => name);
  return { priorityCat: names(({ priority }) => priority), delistCat: names(({ selected }) => !selected), hallOrdertype, hallTableSet };
}

/** Staff choose what this device lists, in the settings panel; developers can also type it. */
export class SettingEditing {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly settings = inject(HallSettings);

  /** Set while the settings panel is open. */
  edited?: EditedSetting;

  constructor(
    private readonly hall: () => Hall | undefined,
    private readonly held: Held,
  ) {}

  toggleHallSetting() {
    const hall = this.hall();
    this.edited = this.edited ? undefined : hall && settingToEdit(hall);
  }

  async saveSelectedCat() {
    const { edited } = this;
    this.edited = undefined;
    if (edited) await this.settings.saveHallSetting(this.hall(), settingToSave(edited));
  }

  cancelSelectedCat() {
    this.edited = undefined;
  }

  /** Unlike the rest of the panel, this holds for the whole shop and at once. */
  async offMustHallScreenMenu(item: ListedItem) {
    const { gv, db, messages, held } = this;
    const mustHallScreen = await askOnce(held, 'menu item', () =>
      messages.sheet({
        header: 'Individual Hall Screen',
        buttons: [{ text: 'Priority *', value: 'priority' }, { text: 'ON', value: true }, { text: 'Off', value: false }, 'Cancel'],
      }),
    );
    if (mustHallScreen === undefined || mustHallScreen === 'Cancel') return;
    try {
      const outcome = await db.update(menuItemPath(gv.user?.shopkey ?? '', item.id), { mustHallScreen });
      tellIfQueued(messages, outcome, 'Changes will be applied from next orders.');
    } catch (error) {
      tellFailure(messages, 'The item was not changed.', error);
    }
  }

  async showHallSetting() {
    const hall = this.hall();
    const reference = { placeholder: 'Reference field', value: hall?.shop.categories.map(({ name }) => name).join(',') };
    const fields = { ...categoryFields(await this.settings.currentSetting(hall)), reference };
    const answer = await askOnce(this.held, 'setting', () =>
      this.messages.form({
        header: 'Hall Setting',
        message: rich`<b>1. Set Priority Categoires<br>2. Set Delist Categories &nbsp; </b><br>3. Reference`,
        fields,
        buttons: ['Cancel', 'Done'],
      }),
    );
    if (answer) await this.settings.saveHallSetting(hall, typedCategories(answer.values));
  }
}
