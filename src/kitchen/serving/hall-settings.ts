import { inject, Injectable } from '@angular/core';
import { deviceKeys } from '#app';
import { DeviceStorage } from '#platform';
import type { Hall } from '#pos/board';
import type { HallSetting, StoredHallSetting } from '#records';
import { type FormField, Messages } from '#ui';

/** The screen that holds the device's hall setting and builds the lists by it. */
export type HallOpener = Pick<Hall, 'hallSetting' | 'delistCatRenew' | 'reload'>;

/** The hall setting of this device. */
@Injectable({ providedIn: 'root' })
export class HallSettings {
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);

  async currentSetting(opener: HallOpener | undefined): Promise<StoredHallSetting> {
    return opener?.hallSetting ?? (await this.storage.get(deviceKeys.hallSetting)) ?? {};
  }

  /** The rest of the setting stays as it is. */
  async saveHallSetting(opener: HallOpener | undefined, changes: Partial<HallSetting>) {
    this.storage.save(deviceKeys.hallSetting, { ...(await this.currentSetting(opener)), ...changes });
    if (opener) {
      opener.hallSetting = { ...opener.hallSetting, ...changes };
      opener.delistCatRenew();
      opener.reload();
    }
    this.messages.toast('Setting Done.');
  }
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
