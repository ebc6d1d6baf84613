import { type AuthDataService, type GlobalVarService, missingPassword, UNKNOWN_PASSWORD } from '#app';
import { type ManagementLock, OTHER_WAY } from '#app/management-lock';
import type { Database, Held } from '#platform';
import { businessDay, hasLocks, isOwnerOrManager, roleAt } from '#records';
import { askOnce, type Messages, modal } from '#ui';
import { askPasscode } from '#ui/passcode';
import { readCodes, readReportShop, type ReportShop } from '../store';
import { CashDay } from './cash-day';

export type CashupTab = 'cashierin' | 'cashierout';

export const cashupModal = modal(() => import('../cashup/cashup.page').then(m => m.CashupPage), {
  cssClass: 'panel_modal wide',
  backdropDismiss: false,
});

export const cashinoutModal = modal(() => import('../cashinout/cashinout.page').then(m => m.CashinoutPage), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
});

interface Screen {
  gv: GlobalVarService;
  authdata: AuthDataService;
  db: Database;
  messages: Messages;
  held: Held;
  lock: ManagementLock;
}

/** Staff need the management password of that shop, which may not be their current one. Where it has locks, so do tills that stay signed in as its owner. */
export async function mayCashUp({ gv, authdata, db, messages, held, lock }: Screen, shop: ReportShop) {
  const { user } = gv;
  if (user?.admin) return true;
  const codesNow = async () => (shop.shopval === user?.shopkey && authdata.codes) || (await readCodes(db, shop).catch(() => undefined));
  const role = user && roleAt(shop.shopval, user);
  const isLocked = hasLocks(shop.shopdata) || shop.shopdata.lockCashdrawer;
  if (isOwnerOrManager(role) && (!isLocked || lock.isLed({ role, codes: await codesNow() }))) return true;

  const verify = async (typed: string) => {
    const codes = await codesNow();
    if (!codes) return UNKNOWN_PASSWORD;
    return missingPassword(codes) ?? authdata.tries.judge(typed === String(codes.password_manage), typed);
  };
  const words = isOwnerOrManager(role)
    ? { message: OTHER_WAY }
    : { message: 'Staff user must enter the password for management', wrong: false as const };
  const question = { header: 'Enter password', buttons: ['Enter'], ...words, verify };
  return !!(await askOnce(held, 'management password', () => askPasscode(messages, question)));
}

/** For a screen that was reached by its address: the running day of the user's shop, yet to be read. Null without a shop. */
export async function runningCashDay({ authdata, db }: Pick<Screen, 'authdata' | 'db'>) {
  const shopkey = (await authdata.knownUser())?.shopkey;
  if (!shopkey) return null;
  const shop = await readReportShop(db, shopkey);
  return new CashDay(shop, businessDay(new Date(), shop.resettime).start);
}
