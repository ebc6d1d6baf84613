// A period is read whole, and then shown in one step.
import { type AccountBalance, type Shop, shopPath } from '#records';
import { netPayout } from '#records/payouts';
import { EVERYBODY, getBookingdeposit, getdata, getdriverdata, getServoraPayData, readStatements } from './reading';
import { calculateOrderEarning, getDriverlist, getShoplist } from './rules/earnings';
import type { DailyAmount } from './rules/payments';
import { periodOf } from './rules/periods';
import type { SummaryPage } from './summary.page';

export async function loadData(page: SummaryPage) {
  resetLoadingStates(page);
  page.period = periodOf(page.stripeServoraToggle, page.now, new Date());
  try {
    await showPeriod(page);
  } catch (error) {
    console.warn('The payouts did not load.', error);
    page.hasFailed = true;
  }
  page.loading = false;
}

function resetLoadingStates(page: SummaryPage) {
  page.loading = true;
  page.hasFailed = false;
  page.shoplist = [];
  page.driverlist = [];
  page.results = calculateOrderEarning([], [], []);
  page.servoraPayoutData = [];
  page.paidout = new Set();
  page.checks = new Map();
  page.tooltipon = undefined;
}

async function showPeriod(page: SummaryPage) {
  const shopkey = page.getShopVal();
  const shopRead = shopkey ? page.db.get(shopPath(shopkey), { serverOnly: true }) : Promise.resolve(undefined);
  const shop = await page.held.latest('period', shopRead);
  if (shop) chooseMode(page, shop);
  // A driver may also be on a shop's staff, whose money is none of a driver's business.
  page.currentShopData = page.seesShops ? shop : undefined;
  void getBalanceAccount(page);

  const ownShop = page.seesShops && shopkey ? shopkey : undefined;
  const [records, bookings, jobs, day, statements] = await page.held.latest('period', readPeriod(page, ownShop));
  const addressOf = (key: string) => page.db.get(shopPath(key)).catch(() => undefined);
  page.shoplist = getShoplist(records, bookings).map(entry => (entry.count ? { ...entry, shopdata: addressOf(entry.shopkey) } : entry));
  page.driverlist = page.isAdmin && !records.length ? [] : getDriverlist(jobs);
  page.results = calculateOrderEarning(records, page.shoplist, page.driverlist);
  page.servoraPayoutStatementData = statements;
  page.servoraPayoutData = day?.settled ?? [];
  const payTypes = new Set(day?.payTypes);
  page.hasEftposPayment ||= payTypes.has('eftpos');
  page.hasManualPayment ||= payTypes.has('manual');
  page.hasAppPayment ||= payTypes.has('appPay');
  page.filterPayouts();
  if (!page.isStripe && (page.servoraPayoutData.length || page.showsBalances)) page.listOwnShop();
}

/** What this person may see: an administrator everybody's, an owner or manager the shop's, a driver his own. */
function readPeriod(page: SummaryPage, ownShop: string | undefined) {
  const { db, period, isAdmin, isStripe, currentShopData } = page;
  const sellingShop = page.isAdminOrShopManager() ? ownShop : undefined;
  const driver = page.isAdminOrDeliveryDriver() ? page.gv.user?.uid : undefined;
  // A week shows all shops. A day shows the payments of one, which would stand in the card of any other too.
  const everyShop = isAdmin && isStripe ? EVERYBODY : undefined;
  return Promise.all([
    getdata(db, period, everyShop ?? sellingShop, sellingShop),
    getBookingdeposit(db, period, everyShop ?? ownShop),
    getdriverdata(db, period, isAdmin ? EVERYBODY : driver),
    ownShop && currentShopData ? getServoraPayData(db, ownShop, currentShopData, page.now) : undefined,
    ownShop && !isStripe ? readStatements(db, ownShop) : [],
  ]);
}

/** Once: a shop whose cards are not paid into its own account starts with the gateway's weeks. */
function chooseMode(page: SummaryPage, { EFTPOS }: Shop) {
  if (page.shopDataCheck || page.isAdmin) return;
  page.shopDataCheck = true;
  page.hideServoraToggle = !EFTPOS;
  if (!EFTPOS?.toMerchantBank) page.stripeServoraToggle = 'stripe';
  page.period = periodOf(page.stripeServoraToggle, page.now, new Date());
}

const getbalanceAccID = ({ EFTPOS }: Shop = {}) => (EFTPOS?.mode === 'servora' ? EFTPOS.detail?.balanceAccID : undefined);

/** Once for a page; after a failure, again with the next load. */
export async function getBalanceAccount(page: SummaryPage) {
  const balanceAccountID = getbalanceAccID(page.currentShopData);
  if (!balanceAccountID || page.isStripe || page.balanceState === 'asking' || page.isBalanceChecked) return;
  page.balanceState = 'asking';
  try {
    const answer = await page.functions.get<{ balances?: AccountBalance[] }>('/getBalanceAmount', { balanceAccountID });
    const { balance = 0, pending = 0, reserved = 0 } = answer?.balances?.[0] ?? {};
    page.servoraPayStatementSummary = { inTransit: reserved, estimatedFuturePayout: balance + pending };
    page.isBalanceChecked = true;
    page.balanceState = undefined;
  } catch (error) {
    console.warn('The balance did not load.', error);
    page.balanceState = 'failed';
  }
}

/** What a business day has left the shop. */
async function calculateTotalAmount({ db, shoptofilter, currentShopData = {} }: SummaryPage, date: Date) {
  return netPayout((await getServoraPayData(db, shoptofilter, currentShopData, date)).settled);
}

export const getMemo = (page: SummaryPage, dates: Date[], labelOf: (date: Date) => string): Promise<DailyAmount[]> =>
  Promise.all(dates.map(async date => ({ label: labelOf(date), totalAmount: await calculateTotalAmount(page, date) })));
