import { moneyText, referenceOf } from '#records';
import { dueOn, listsOf } from '#records/bills';
import { isApproved, outcomeOf } from '#records/terminal';
import { askOnce } from '#ui';
import type { TakenCharge } from '../../paycard/charge';
import type { OpenPurchase } from '../../paycard/open-purchases';
import { formatADYPayResponseData } from '../../terminal/answers';
import type { PayatshopPage } from '../payatshop.page';
import { withCard } from '../rules/card';
import { paycardModal } from './dialogs';
import { recoverRefunds } from './lost-refunds';
import { tendersOf } from './settling';

/** What the functions know is told sooner than this; after it, the terminal itself has not answered. */
const STILL_OPEN_MS = 1500;

export async function askForCard(page: PayatshopPage) {
  if (page.cardPayClicked) return;
  const at = page.splitselected - 1;
  const { cardSurcharge } = page.POS_options;
  page.cardPayClicked = true;
  const inputs = { p: page, setamount: dueOn(page.bill), cardSurcharge };
  const { data } = await page.dialogs.open(page.held, paycardModal, inputs, cardSurcharge ? { cssClass: 'cardpay_modal height2' } : {});
  page.cardPayClicked = false;
  if (data) await takeCard(page, data, at);
  // The terminal may have approved what the dialog never heard of.
  else if (!page.hasLeft) void page.recoverCardPayments();
}

/** Puts a card payment on a sub-bill. One that a terminal has approved is saved at once: nothing else knows of it. */
export async function takeCard(page: PayatshopPage, payment: TakenCharge, sought: number) {
  const at = Math.min(sought, page.splitbill.length - 1);
  const { payResponse, merchantReceipt, merchantReceiptPrinted } = payment;
  // A late approval can come both as the purchase's own answer and through the search for lost ones.
  const { transactionId } = payResponse ?? {};
  if (transactionId && tendersOf(page.splitbill, 'Card').some(entry => referenceOf(entry) === transactionId)) return;
  page.setBill(at, withCard(page.splitbill[at], payment, page.POS_options.cardSurcharge));
  page.checkpaid();
  if (!payResponse) return;

  const { merchantCopy } = payResponse.eftPOSType === 'servora' ? page.gv.adsetting : page.gv.tyrosetting;
  if (merchantCopy && merchantReceipt && !merchantReceiptPrinted) page.printbill(undefined, merchantReceipt, at);
  if (await page.keepPayments()) await forget(page, payment);
}

/** The terminal has approved after staff had stopped waiting. */
export async function takeLateCard(page: PayatshopPage, payment: TakenCharge, at: number) {
  const message = `The terminal has approved a card payment of ${moneyText(payment.amount)} for #${page.docket.orderinfo.orderno}.`;
  void page.messages.alert({ header: 'Card payment approved', message, backdropDismiss: false });
  // Once the page is left its bill is out of date. The device's note brings the payment to the next checkout.
  if (!page.hasLeft) await takeCard(page, payment, at);
}

/** Brings back this docket's terminal payments whose approval never reached a bill, because the till went down or lost its line. */
export async function recoverCards(page: PayatshopPage, loading?: Promise<void>) {
  // Listed at once: a purchase that begins while the bill is loading is not lost.
  const [purchases] = await Promise.all([page.openPurchases.list(), loading]);
  const { shopkey } = page.docket.detail;
  const ownKeys = listsOf(page.docket).orderkeyArr;
  const isForThis = ({ orderkeys }: OpenPurchase) => (ownKeys.length ? orderkeys.some(key => ownKeys.includes(key)) : !orderkeys.length);

  for (const purchase of purchases) {
    if (purchase.shopkey !== shopkey || !isForThis(purchase)) continue;
    const payment = purchase.payment ?? (await (purchase.onTyro ? sendToTerminal : answerTo)(page, purchase));
    if (page.hasLeft || payment === 'unknown') continue;
    if (payment) await page.openPurchases.note({ ...purchase, payment });
    const isOnBill = () => tendersOf(page.splitbill, 'Card').some(entry => payment && referenceOf(entry) === referenceOf(payment));
    if (payment && !isOnBill()) {
      const doubt = doubtAbout(page, purchase);
      const belongs = !doubt || (await askWhose(page, payment, doubt));
      if (!belongs) continue;
      if (!isOnBill()) await takeCard(page, payment, purchase.at);
      page.presentToast(`The card payment of ${moneyText(payment.amount)} was approved, and is on the bill.`, 5000);
    } else await page.openPurchases.forget(({ id }) => id === purchase.id);
  }
  await recoverRefunds(page);
}

/** An order that is paid first has no key yet by which its payment could be known. And staff may have recorded the card by hand. */
function doubtAbout({ splitbill, allpaid }: PayatshopPage, { orderkeys, at }: OpenPurchase) {
  if (!orderkeys.length) return 'its order was never placed. Is it for this order?';
  return (allpaid || splitbill[at]?.paydone) && 'this bill has been paid without it. Did the guest pay twice? "Yes" puts it on the bill.';
}

async function sendToTerminal(page: PayatshopPage, { id, charge, isRefund }: OpenPurchase) {
  const [doing, again] = isRefund ? ['giving back', 'refund'] : ['taking', 'charge'];
  const message = `This till stopped while the terminal was ${doing} ${moneyText(charge.amount)}. Please check there whether it was approved before you ${again} again.`;
  await askOnce(page.held, `open purchase ${id}`, () =>
    page.messages.alert({ header: 'Status not received from eftPOS', message, backdropDismiss: false }),
  );
  return undefined;
}

async function answerTo(page: PayatshopPage, { shopkey, id, charge, orderkeys, billKey }: OpenPurchase) {
  const warning = `A card payment of ${moneyText(charge.amount)} may still be open on the terminal. Please check it before you charge again.`;
  page.held.after(`open purchase ${id}`, STILL_OPEN_MS, () => page.presentToast(warning, 10_000));
  try {
    const outcome = outcomeOf(await page.paymentServer.answerTo(shopkey, id));
    const asked = { amount: charge.amount, reference: orderkeys.join() || billKey };
    return outcome && isApproved(outcome) ? { ...charge, payResponse: formatADYPayResponseData(outcome, asked) } : undefined;
  } catch {
    page.presentToast(warning, 10_000);
    return 'unknown';
  } finally {
    page.held.release(`open purchase ${id}`);
  }
}

async function askWhose(page: PayatshopPage, payment: TakenCharge, doubt: string) {
  const message = `A card payment of ${moneyText(payment.amount)} was approved on this till, but ${doubt}`;
  const buttons = ['Yes', 'No', 'It has been dealt with'] as const;
  const answer = await askOnce(page.held, 'whose card', () => page.messages.alert({ header: 'Card payment approved', message, buttons }));
  if (answer === 'It has been dealt with') await forget(page, payment);
  return answer === 'Yes';
}

const forget = (page: PayatshopPage, payment: TakenCharge) =>
  page.openPurchases.forget(noted => !!noted.payment && referenceOf(noted.payment) === referenceOf(payment));
