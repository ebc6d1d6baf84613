import { type Database, serverTime } from '#platform';
import { shopPath, type WaitMode } from '#records';
import type { WaitSettings } from '#records/waitlist';
import { type Messages, tellFailure, tellIfQueued } from '#ui';
import type { BannerDraft } from '../screens/banner-draft';

/** All that the wizard sets. The mode has no default here, so that none is stored until one is chosen. */
export type WizardChoices = Omit<WaitSettings, 'waitAvailable' | 'waitClosedText' | 'waitIntervalWork'> & { waitIntervalWork?: WaitMode };

/** Merges the choices into the shop's `waitconfig`, and says how it went. */
export async function saveSettings(db: Database, messages: Messages, shopkey: string, choices: WizardChoices, bannerDraft: BannerDraft) {
  try {
    const shop = await db.current(shopPath(shopkey));
    const firstTime = !shop?.waitconfig && { createdate: serverTime(), shopname: shop?.name, shopkey };
    const banners = bannerDraft.fieldsFor(shop);
    const waitconfig = { ...choices, ...banners.waitconfig, ...firstTime, waitable: true, updatedate: serverTime() };
    tellIfQueued(messages, await db.merge(shopPath(shopkey), { ...banners, waitconfig }), 'Saved waiting list setting');
    return true;
  } catch (error) {
    tellFailure(messages, 'The settings were not saved.', error);
    return false;
  }
}
