/*
 * Takes the payment for a gift card, from mounting the drop-in to acting on the result. The
 * drop-in's callbacks go through `whilePaying`, which lets one request run at a time and hands its
 * reply to `handleServerResponse`. `send` makes the request, and turns to `settle` when no result
 * comes back. The card's uuid identifies the payment throughout, and is saved on the device before
 * the charge, so that `tellEarlier` can ask about the same payment after the page was lost. The
 * functions keep their state on the sale that they are given.
 */
import { deviceKeys } from '#app';
import {
  dropinSettings,
  FAILED,
  loadPaymentMethods,
  NO_METHODS,
  NOT_CONFIRMED,
  NOT_PROCESSED,
  noticeOf,
  WALLET_EMAIL_MS,
} from '#ordering/cart/card';
import { HttpError, pause, serverTime, within } from '#platform';
import type { DropinState } from '#platform/payments';
import { HOUR_MS, inCents, moneyText, randomDigits, uuid } from '#records';
import type { GiftcardCheckout } from '#records/giftcards';
import {
  type CheckoutReply,
  type DetailsRequest,
  isPending,
  type PaymentDetails,
  type PaymentMethods,
  type PaymentResult,
  type SettleRequest,
} from '#records/payment';
import { isPaidDirectly } from '#records/sale';
import { hadTooManyTries, TOO_MANY_TRIES } from '#ui';
import type { GiftcardSaleComponent as Sale } from './giftcard-sale.component';
import { initorderdata } from './orderdata';

const CHECKOUT = '/adyCardCheckout';
/**
 * The charge is waited for longer than the settle question, which can simply be asked again.
 */
const CHARGE_PATIENCE_MS = 30_000;
const SETTLE_PATIENCE_MS = 8000;
const ASK_AGAIN_MS = 2000;
const NOT_CHARGED: PaymentResult = { errMsg: 'The payment did not go through. Your card was not charged.' };

/**
 * A shop that is not paid directly and one without a store name both give null here.
 */
const storeOf = ({ shopdata }: Sale) => (isPaidDirectly(shopdata) && shopdata.EFTPOS?.detail?.storeName) || null;
const shopnameOf = ({ shopdata }: Sale) => shopdata.name || 'no shopname';

/** Mounts a drop-in for this many dollars. */
export async function checkWebPaymethod(sale: Sale, dollars: number) {
  // The new drop-in mounts into the same element, so an earlier one has to go first.
  unmount(sale);
  sale.paymethodLoading = true;
  try {
    const body = { store: storeOf(sale) ?? undefined };
    const methods = await loadPaymentMethods(sale, sale.held, () => sale.functions.post('/adyGetPayMethod', body));
    sale.dropin = methods ? await sale.held.latest('loading', createDropin(sale, dollars, methods)) : undefined;
    sale.dropin?.mount('#giftcard-dropin');
  } catch (error) {
    console.warn('The drop-in could not be shown.', error);
    sale.dropin = undefined;
  }
  sale.paymethodLoading = false;
  // Missing methods and a failure while loading both leave `dropin` undefined, so one alert serves
  // for both.
  if (!sale.dropin) void sale.messages.alert(NO_METHODS);
}

/** A payment that waits for the bank's check ends with its drop-in: only that could finish it. */
export function unmount(sale: Sale) {
  sale.held.release('loading');
  sale.dropin?.unmount();
  sale.dropin = undefined;
}

function createDropin(sale: Sale, dollars: number, methods: PaymentMethods) {
  // An address that the sale already has is kept; one learned from the payment only fills an empty
  // place.
  const checkout = { shopname: shopnameOf(sale), learnEmail: (email = '') => (sale.emailAddress ||= email) };
  return sale.platform.createDropin(
    {
      ...dropinSettings(checkout, dollars, methods),
      // `dollars` was fixed when the drop-in was made. Another amount therefore needs a new
      // drop-in, not just a change on the sale.
      onSubmit: state => void (state.isValid && whilePaying(sale, () => initiatePayment(sale, state, dollars))),
      onAdditionalDetails: ({ data }) => void whilePaying(sale, () => sendDetails(sale, data)),
      onError() {
        void sale.messages.alert(NOT_PROCESSED);
        // While a request is under way the status is left alone, because `handleServerResponse`
        // sets it when the reply is there.
        if (!sale.isOnPaying) sale.dropin?.setStatus('ready');
      },
    },
    {
      showRemovePaymentMethodButton: false,
      openFirstPaymentMethod: true,
      openFirstStoredPaymentMethod: false,
      onDisableStoredPaymentMethod: () => undefined,
      onReady: () => undefined,
    },
  );
}

/** A second press while the first is under way does nothing. */
async function whilePaying(sale: Sale, request: () => Promise<CheckoutReply>) {
  if (sale.isOnPaying) return;
  sale.isOnPaying = true;
  sale.process = 'isOnPaying';
  const reply = await sale.held.latest('paying', request());
  // Cleared before the reply is handled: an action that the drop-in carries out can call
  // `onAdditionalDetails`, and `whilePaying` would drop those details if the flag were still set.
  sale.isOnPaying = false;
  await handleServerResponse(sale, reply);
}

async function initiatePayment(sale: Sale, { data }: DropinState, dollars: number) {
  // The pause must come before the sale's address is read below, so that one which `learnEmail`
  // brings in the meantime is still used.
  if (data.paymentMethod.type !== 'scheme') await pause(WALLET_EMAIL_MS);
  const giftcard = { uuid: uuid(), code: randomDigits(3), ...sale.dedication };
  Object.assign(sale, { giftcardUUID: giftcard.uuid, verificationGiftcardCode: giftcard.code });
  // Saved before the request goes out. Were it saved afterwards, a page lost during the charge
  // would leave nothing for `tellEarlier` to ask about.
  sale.storage.save(deviceKeys.giftcardInPayment, { id: giftcard.uuid, dollars, time: Date.now() });
  const orderdata = initorderdata(sale.shopkey, sale.shopdata, dollars, sale.dedication);
  const statedata = { ...data, orderdata, amount: inCents(dollars), shopperEmail: data.shopperEmail || sale.emailAddress };
  return send(sale, giftcard.uuid, { statedata, orderdata, savedCardRef: null, store: storeOf(sale), giftcard });
}

function sendDetails(sale: Sale, statedata: PaymentDetails) {
  // The details continue the payment that `initiatePayment` began, so they go out under the same
  // uuid.
  const id = sale.giftcardUUID ?? '';
  // The details would let a reader finish the payment, so only their names are logged.
  void sale.failures.record('notice', { createdDate: serverTime(), state: { details: Object.keys(statedata.details) } });
  return send(sale, id, { id, attempt: id, statedata });
}

/** A request that fails is no answer, for the card may have been charged all the same. */
async function send(sale: Sale, id: string, body: GiftcardCheckout | DetailsRequest): Promise<CheckoutReply> {
  const reply = await within(CHARGE_PATIENCE_MS, sale.functions.post<CheckoutReply>(CHECKOUT, body)).catch((error: unknown) => {
    // Too many tries count as a result of their own, so nothing is settled. An HTTP error may
    // carry a result in its body, while a timeout or a lost line gives undefined and leads to
    // `settle`.
    if (hadTooManyTries(error)) return { resPayment: { errMsg: TOO_MANY_TRIES } };
    return error instanceof HttpError ? (error.body as CheckoutReply | undefined) : undefined;
  });
  return reply?.resPayment ? reply : settle(sale, { id, attempt: id, settle: true });
}

/** Asks until it is known what became of the payment: a buyer who is told of a failure would pay for a second card. */
async function settle(sale: Sale, question: SettleRequest): Promise<CheckoutReply> {
  const ask = () => within(SETTLE_PATIENCE_MS, sale.functions.post<CheckoutReply>(CHECKOUT, question)).catch(() => undefined);
  let reply = await ask();
  if (!reply) {
    sale.isUndecided = true;
    const notice = sale.messages.alert(NOT_CONFIRMED);
    // There is no limit to the tries: each question that fails is followed by two seconds of
    // waiting and the next one. The notice stays until a reply arrives.
    while (!reply) {
      await sale.held.wait('settling', ASK_AGAIN_MS);
      reply = await ask();
    }
    notice.dismiss();
    sale.isUndecided = false;
  }
  // A reply without a result is an answer too, and is told as a payment that was not charged.
  return reply.resPayment ? reply : { resPayment: NOT_CHARGED };
}

/** Whoever has lost the page while paying does not know that the card is bought, and would pay for a second one. */
export async function tellEarlier(sale: Sale) {
  const earlier = await sale.storage.get(deviceKeys.giftcardInPayment);
  // A payment begun 61 minutes ago is no longer asked about.
  if (!earlier || Date.now() - earlier.time > HOUR_MS) return;
  const { id, dollars } = earlier;
  const { resPayment: res } = await sale.held.latest('earlier', settle(sale, { id, attempt: id, settle: true }));
  // A pending payment stays saved, so the next opening of the sale asks about it again.
  if (!isPending(res)) sale.storage.save(deviceKeys.giftcardInPayment, null);
  const card = `Your gift card of ${moneyText(dollars)}`;
  const bought = { header: 'Purchase successful', message: `${card} is paid, and is mailed to its recipient.` };
  const waiting = { header: 'Pending', message: `${card} is mailed to its recipient as soon as the bank agrees.` };
  const notice = res?.resultCode === 'Authorised' ? bought : isPending(res) ? waiting : noticeOf(res);
  if (notice) void sale.messages.alert(notice);
}

async function handleServerResponse(sale: Sale, { resPayment: res, shopperRef }: CheckoutReply) {
  // A payment that is pending, or that still needs an action from the buyer, is not over, so its
  // record stays for `tellEarlier`.
  if (!isPending(res) && !res?.action) sale.storage.save(deviceKeys.giftcardInPayment, null);
  if (res?.resultCode === 'Authorised') {
    // Has to be set before the card is sent, since it goes into the card as `paymentInfo`.
    sale.shopperRef = shopperRef;
    return sale.sendEGiftCard();
  }
  // A refusal or an action brings the drop-in's step back, while a pending payment stays on
  // 'isOnPaying'.
  if (!isPending(res)) sale.process = 'pay';
  if (res?.action) return sale.dropin?.handleAction(res.action);

  sale.dropin?.setStatus(isPending(res) ? 'success' : 'ready');
  const notice = noticeOf(res);
  if (notice) void sale.messages.alert(notice);
  if (notice === FAILED) void sale.failures.record('opError', { res, createdDate: serverTime(), shopname: shopnameOf(sale) });
}
