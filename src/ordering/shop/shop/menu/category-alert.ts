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
  const stored = await page.storage.get(ALERT_HISTORY);
  const history = Array.isArray(stored) ? stored : [];
  const last = history.findLast(entry => entry.shopkey === page.key && entry.alerttitle === alert.title);
  if (last && Date.now() - last.date <= validity(last.type)) return true;

  const closed = await page.ask('menuAlertModal', () => page.dialogs.modal(loadConsentalertPage, { alert }, consentFrame));
  if (!closed?.data?.agreement) return false;
  const now = new Date();
  const accepted = { shopkey: page.key, alerttitle: alert.title, type: alert.type, date: now.getTime(), datetxt: now };
  page.storage.save(ALERT_HISTORY, [...history.filter(entry => entry !== last), accepted]);
  return true;
}
