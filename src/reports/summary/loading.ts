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
  const { db, held, isAdmin } = page;
  const hasEveryDeposit = isAdmin && !page.shoptofilter;
  const shopkey = page.getShopVal();
  const shop = await held.latest('period', shopkey ? db.get(shopPath(shopkey), { serverOnly: true }) : Promise.resolve(undefined));
  if (shop) chooseMode(page, shop);

  // A driver may also be on a shop's staff, whose money is none of a driver's business.
  const own = page.seesShops && shopkey ? shopkey : undefined;
  page.currentShopData = own ? shop : undefined;
  const { period, isStripe } = page;
  const selling = page.isAdminOrShopManager() ? own : undefined;
  void getBalanceAccount(page);
  const [records, bookings, jobs, day, statements] = await held.latest(
    'period',
    Promise.all([
      getdata(db, period, isAdmin && isStripe ? EVERYBODY : selling, selling),
      getBookingdeposit(db, period, hasEveryDeposit ? EVERYBODY : own),
      getdriverdata(db, period, isAdmin ? EVERYBODY : page.isAdminOrDeliveryDriver() ? page.gv.user?.uid : undefined),
      own && shop ? getServoraPayData(db, own, shop, page.now) : undefined,
      own && !isStripe ? readStatements(db, own) : [],
    ]),
  );

  const addressOf = (key: string) => db.get(shopPath(key)).catch(() => undefined);
  page.shoplist = getShoplist(records, bookings).map(entry => (entry.count ? { ...entry, shopdata: addressOf(entry.shopkey) } : entry));
  page.driverlist = isAdmin && !records.length ? [] : getDriverlist(jobs);
  page.results = calculateOrderEarning(records, page.shoplist, page.driverlist);
  page.servoraPayoutStatementData = statements;
  page.servoraPayoutData = day?.settled ?? [];
  const payTypes = new Set(day?.payTypes);
  page.hasEftposPayment ||= payTypes.has('eftpos');
  page.hasManualPayment ||= payTypes.has('manual');
  page.hasAppPayment ||= payTypes.has('appPay');
  page.filterPayouts();
  if (!isStripe && (page.servoraPayoutData.length || page.showsBalances)) page.listOwnShop();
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
