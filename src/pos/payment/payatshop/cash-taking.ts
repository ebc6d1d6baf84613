import { inCents, type PaidEntry, type PosOptions, moneyText, roundToCent, typedAmount } from '#records';
import { dueOn, ROUNDING_CENTS } from '#records/bills';
import { askOnce } from '#ui';
import { askPasscode } from '#ui/passcode';
import { NO_AMOUNT, saveOption } from './adjusting';
import type { PayatshopPage } from './payatshop.page';
import { adjusted, withoutMarks } from './rules/adjust';
import { withCash, withChangeAsTip } from './rules/cash';

const MOST_CASH = 999_999.99;
const HIGHLIGHT_MS = 3000;

/** Takes what a key has made of the amount. One that would make it no amount is refused. */
function enter(page: PayatshopPage, amount: string | number) {
  const dollars = typedAmount(amount);
  if (dollars === undefined) return page.presentToast(NO_AMOUNT);
  page.received = dollars > MOST_CASH ? String(MOST_CASH) : String(amount);
  openDrawerIfCovered(page);
}

export function addMoney(page: PayatshopPage, value: number) {
  page.clickhistory = [...page.clickhistory, value];
  enter(page, roundToCent(page.cash + value));
}

export function takeMoneyBack(page: PayatshopPage) {
  const left = roundToCent(page.cash - (page.clickhistory.at(-1) ?? 0));
  if (left <= 0) return page.clearReceived();
  page.clickhistory = page.clickhistory.slice(0, -1);
  page.received = String(left);
}

export const appendKey = (page: PayatshopPage, key: string) => enter(page, `${page.received || 0}${key}`.replace(/^0(?=\d)/, ''));

export function deleteKey(page: PayatshopPage) {
  const left = typedAmount(page.received.slice(0, -1));
  if (left) page.received = String(left);
  else page.clearReceived();
}

/** The digits fill in from the right, as on a card terminal. */
export const shiftInKey = (page: PayatshopPage, key: string) => enter(page, (Number(`${inCents(page.cash)}${key}`) / 100).toFixed(2));

/** What is no amount stays in the field: were it emptied, "Pay Cash" would book the exact amount due. */
export function endTyping(page: PayatshopPage) {
  if (page.received.trim()) enter(page, page.received);
}

export function payCash(page: PayatshopPage) {
  if (page.requirePrice) page.requirePriceWarning();
  else if (page.received.trim() && typedAmount(page.received) === undefined) page.presentToast(NO_AMOUNT);
  else if (page.cash) book(page, Math.min(page.cash, MOST_CASH));
  else if (page.POS_options.preventCash) page.clickDisabledCashpad();
  else page.autoCashPay();
}

export function payExactly(page: PayatshopPage) {
  page.opencashdrawer();
  book(page, Math.max(dueOn(page.bill), 0));
}

function book(page: PayatshopPage, received: number) {
  if (page.bill.paydone) return;
  const rate = page.POS_options.cashDiscount;
  let bill = withoutMarks(page.bill);
  if (rate) bill = adjusted(bill, { title: 'discount', name: '', rate, type: '%' }, page.exemptions);
  page.bill = withCash(bill, received, page.changetotip_paycash);
  // A cash discount may have made enough of what was too little.
  if (page.bill.paydone && !page.draweropened) page.opencashdrawer();
  page.leaveModes();
  page.clearReceived();
  page.checkpaid();
}

export function pointAtPad(page: PayatshopPage) {
  page.disabledCashpad = true;
  page.held.after('pad', HIGHLIGHT_MS, () => (page.disabledCashpad = false));
}

export async function leaveChangeAsTip(page: PayatshopPage, entry: PaidEntry) {
  const index = page.bill.paid?.indexOf(entry) ?? -1;
  const question = {
    header: 'Convert change to a tip?',
    subHeader: moneyText(entry.change),
    message: 'Tips are not included in the total amount of sales',
    ok: 'Confirm',
  };
  if (!(await askOnce(page.held, 'tip', () => page.messages.confirm(question)))) return;
  page.bill = withChangeAsTip(page.bill, index);
  page.checkpaid();
}

const pads: [NonNullable<PosOptions['cashpad']>, string][] = [
  ['cashselect', 'Cash Selection Keypad'],
  ['numberinput', 'Number Input Keypad'],
  ['dollarinput', 'Dollar Input Keypad'],
];

export async function choosePad(page: PayatshopPage) {
  const options = pads.map(([value, label]) => ({ value, label, checked: value === (page.POS_options.cashpad ?? 'cashselect') }));
  const question = { header: 'Select Cashpad', message: 'Keypad will be applied all devices', options, ok: 'Confirm' };
  const cashpad = await askOnce(page.held, 'cashpad', () => page.messages.choose(question));
  if (!cashpad) return;
  page.clearReceived();
  await saveOption(page, 'cashpad', cashpad);
}

// The drawer

function openDrawerIfCovered(page: PayatshopPage) {
  if (!page.draweropened && page.cash && inCents(dueOn(page.bill) - page.cash) <= ROUNDING_CENTS) page.opencashdrawer();
}

export async function openDrawerByHand(page: PayatshopPage) {
  const question = {
    header: 'Cashdrawer is locked',
    placeholder: 'Password for management',
    wrong: 'Password for management is incorrect',
    code: page.codes?.password_manage || null,
  };
  if (!page.shop.lockCashdrawer || (await askOnce(page.held, 'drawer', () => askPasscode(page.messages, question)))) page.opencashdrawer();
}
