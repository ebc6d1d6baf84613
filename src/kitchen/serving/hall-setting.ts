import { deviceKeys } from '#app';
import type { DeviceStorage } from '#platform';
import type { Hall } from '#pos/board';
import type { HallSetting, StoredHallSetting } from '#records';
import type { FormField, Messages } from '#ui';

/** The screen that holds the device's hall setting and builds the lists by it. */
export type HallOpener = Pick<Hall, 'hallSetting' | 'delistCatRenew' | 'reload'>;

interface HallScreen {
  parent?: HallOpener;
  storage: DeviceStorage;
  messages: Messages;
}

export const currentSetting = async ({ parent, storage }: HallScreen): Promise<StoredHallSetting> =>
  parent?.hallSetting ?? (await storage.get(deviceKeys.hallSetting)) ?? {};

/** The rest of the setting stays as it is. */
export async function saveHallSetting(screen: HallScreen, changes: Partial<HallSetting>) {
  const { parent, storage, messages } = screen;
  storage.save(deviceKeys.hallSetting, { ...(await currentSetting(screen)), ...changes });
  if (parent) {
    parent.hallSetting = { ...parent.hallSetting, ...changes };
    parent.delistCatRenew();
    parent.reload();
  }
  messages.toast('Setting Done.');
}

/** For an alert in which the two lists of categories are typed. */
export const categoryFields = ({ priorityCat = [], delistCat = [] }: StoredHallSetting) =>
  ({
    priorityCat: { placeholder: 'Type the exact category to priority.(Comma available)', value: String(priorityCat) },
    delistCat: { placeholder: 'Type the exact category to delist.(Comma available)', value: String(delistCat) },
  }) satisfies Record<string, FormField>;

const namesIn = (text: string) => (text ? text.split(',') : []);

export const typedCategories = (typed: Record<'priorityCat' | 'delistCat', string>) => ({
  priorityCat: namesIn(typed.priorityCat),
  delistCat: namesIn(typed.delistCat),
});
