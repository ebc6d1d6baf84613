import { consentFrame, loadConsentalertPage } from '#ordering/cart';
import type { StorageKey } from '#platform';
import type { CategoryAlert } from '#records';
import type { ShopPage } from '../shop.page';

/** When a shop's alert was last accepted on this device. */
interface AlertHistoryEntry {
  shopkey: string;
  alerttitle: string;
  type: CategoryAlert['type'];
  date: number;
  datetxt: Date;
}

const ALERT_HISTORY: StorageKey<AlertHistoryEntry[]> = { name: 'alertHistory' };

/** How many ms an acceptance holds. */
const validity = (type: CategoryAlert['type']) => (type === 'interaction' ? 30 : 10) * 60_000;

/** Whether an item with this alert may open: there is none, it was accepted not long ago, or the customer accepts it now. */
export async function passesAlert(page: ShopPage, alert: CategoryAlert | undefined): Promise<boolean> {
  if (!alert?.title || !alert.message) return true;
  const alertHistory = await getAlertHistory(page);
  const last = alertHistory.findLast(entry => entry.shopkey === page.key && entry.alerttitle === alert.title);
  if (last && Date.now() - last.date <= validity(last.type)) return true;

  if (!(await menuAlert_modaltype(page, alert))) return false;
  page.storage.save(ALERT_HISTORY, [...alertHistory.filter(entry => entry !== last), newAlertHistory(page.key, alert, new Date())]);
  return true;
}

async function menuAlert_modaltype(page: ShopPage, alert: CategoryAlert) {
  const closed = await page.ask('menuAlertModal', () => page.dialogs.modal(loadConsentalertPage, { alert }, consentFrame));
  return !!closed?.data?.agreement;
}

async function getAlertHistory({ storage }: ShopPage): Promise<AlertHistoryEntry[]> {
  const stored = await storage.get(ALERT_HISTORY);
  return Array.isArray(stored) ? stored : [];
}

function newAlertHistory(shopkey: string, { title, type }: CategoryAlert, now: Date): AlertHistoryEntry {
  return { shopkey, alerttitle: title, type, date: now.getTime(), datetxt: now };
}
