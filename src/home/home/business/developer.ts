import { fieldChange, type Shop, shopPath, type TestFeature } from '#records';
import { tellFailure } from '#ui';
import type { HomePage } from '../home.page';

/** The shop's features that a developer can switch, in the order of their chips. */
export const switchableFeatures: readonly TestFeature[] = [
  'gridSet',
  'duplicateReport',
  'calendar',
  'nosales',
  'waitlist',
  'rosterLatetime',
  'rosterEarning',
  'smsMarketing',
  'aiSupport',
  'tableTimer',
  'flexgroupcat',
  'addorderOrdertype',
  'tablePax',
  'giftcard',
  'deviceUUID',
  'expenseManage',
  'lastOrderClientTablet',
  'watermarkClientTablet',
  'uber',
  'mergeTable',
  'eGiftcard',
  'voucher',
  'rewards',
];

/** The live shop shows the new value before the server answers, and the old one again if it refuses. */
export async function switchFeature(page: HomePage, name: string, value: boolean) {
  if (!switchableFeatures.includes(name as TestFeature)) return page.presentToast(`No value ${name}`);
  const shopkey = page.gv.user?.shopkey;
  if (!shopkey) return;
  try {
    await page.db.update(shopPath(shopkey), fieldChange<Shop>(`testfeature.${name as TestFeature}`, value));
  } catch (error) {
    tellFailure(page.messages, `"${name}" could not be switched.`, error);
  }
}

export function timesInBothZones({ shop, gv, servertime }: HomePage) {
  const shopZone = shop?.timeZoneId;
  const userZone = gv.user?.lastTimezone;
  if (!shopZone || !userZone) return false;
  try {
    return { shopTime: servertime.getTime(shopZone), userTime: servertime.getTime(userZone) };
  } catch {
    // A device that could not tell its zone has stored a word that names none.
    return false;
  }
}
