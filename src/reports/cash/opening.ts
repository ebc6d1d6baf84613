/*
 * Leads to the cash screens: it opens them as modals, decides whether a user may cash up, and
 * finds the running day for a screen without an opener.
 */
import { type AuthDataService, type GlobalVarService, missingPassword, UNKNOWN_PASSWORD } from '#app';
import type { Database, Held } from '#platform';
import { businessDay, isOwnerOrManager, roleAt } from '#records';
import { askOnce, type Messages, modal } from '#ui';
import { askPasscode } from '#ui/passcode';
import { readCodes, readReportShop, type ReportShop } from '../store';
import { CashDay } from './cash-day';

export type CashupTab = 'cashierin' | 'cashierout';

export const cashupModal = modal(() => import('../cashup/cashup.page').then(m => m.CashupPage), {
  cssClass: 'panel_modal wide',
  backdropDismiss: false,
});

/**
 * The import waits until the modal is opened. A static one would close a circle, since that page
 * imports from here.
 */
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
}

/** Staff need the management password of that shop, which may not be their current one. */
export async function mayCashUp({ gv, authdata, db, messages, held }: Screen, shop: ReportShop) {
  const { user } = gv;
  // The role in the shop on show counts, so an owner of one shop may still be asked in another.
  if (user?.admin || isOwnerOrManager(user && roleAt(shop.shopval, user))) return true;

  const verify = async (typed: string) => {
    // The codes at hand belong to the user's own shop; for another they are read. A failed read
    // ends as an unknown password, not as an error.
    const codes = (shop.shopval === user?.shopkey && authdata.codes) || (await readCodes(db, shop).catch(() => undefined));
    if (!codes) return UNKNOWN_PASSWORD;
    // `String` is needed for a password that is stored as a number, which would not equal the
    // typed text.
    return missingPassword(codes) ?? authdata.tries.judge(typed === String(codes.password_manage));
  };
  const question = {
    header: 'Enter password',
    message: 'Staff user must enter the password for management',
    buttons: ['Enter'],
    wrong: false as const,
    verify,
  };
  return !!(await askOnce(held, 'management password', () => askPasscode(messages, question)));
}

/** For a screen that was reached by its address: the running day of the user's shop, yet to be read. Null without a shop. */
export async function runningCashDay({ authdata, db }: Pick<Screen, 'authdata' | 'db'>) {
  const shopkey = (await authdata.knownUser())?.shopkey;
  if (!shopkey) return null;
  const shop = await readReportShop(db, shopkey);
  // At 2:00 with a reset hour of 4, this is still the day before.
  return new CashDay(shop, businessDay(new Date(), shop.resettime).start);
}
