import { stripeModal } from '#ordering/cart';
import { within } from '#platform';
import { appleCardOf, type CardSource } from '#platform/payments';
import { twoDigits } from '#records';
import type { Notice } from '#ui';
import type { OldCartPage } from './cart.page';
import { draftOf } from './placing';

// A card is only announced here. It is charged when the shop confirms the order.

const PATIENCE_MS = 30_000;

const tell = ({ messages }: OldCartPage, subHeader: string, message: string) => messages.alert({ subHeader, message, buttons: ['Ok'] });

function isAnnounced(cart: OldCartPage) {
  const order = cart.entry && draftOf(cart, cart.entry);
  return !!order && cart.announced?.id === order.id && cart.announced.total === order.total;
}

/** True once the functions hold a card for the cart as it is. One that they hold already is not asked for again. */
export async function pay(cart: OldCartPage): Promise<boolean> {
  if (!isAnnounced(cart)) await (cart.payment === 'applepay' ? payWithApplePay(cart) : showstripe(cart));
  return isAnnounced(cart);
}

const showstripe = (cart: OldCartPage) => cart.dialogs.open(cart.held, stripeModal, { p: cart, username: cart.name });

export function payWithToken(cart: OldCartPage, { id, card }: CardSource, loading: Notice) {
  const expired = `${twoDigits(card.exp_month)}/${card.exp_year}`;
  return announce(cart, { token: id, brand: card.brand, last4: card.last4, expired }, loading);
}

async function payWithApplePay(cart: OldCartPage) {
  const { applePay, entry } = cart;
  if (!entry) return;
  if (!(await applePay.canMakePayments())) return void tell(cart, 'Apple Pay unavailable', 'Failed to lauch apple pay.');

  const { items, surchargeAmount } = cart.caltotal(entry);
  if (items <= 0) return void tell(cart, 'Request error', 'Something went wrong with yoru request.');
  const approved = await applePay.makePaymentRequest('SERVORA', items + surchargeAmount).catch(() => undefined);
  let failure = ['Apple Pay cancelled', 'Disconnected with Apple Pay.'];
  try {
    if (approved && (await announce(cart, appleCardOf(approved), cart.messages.loading('Processing..'))))
      return await applePay.completeLastTransaction('success');
    if (approved) failure = ['Payment failed (ErrCode#3)', 'Something went wrong with card infomation.'];
  } catch (error) {
    console.warn('The Apple Pay token could not be sent.', error);
    failure = ['Apple Pay failed', 'Something went wrong with Apple Pay.'];
  }
  await applePay.completeLastTransaction('failure');
  void tell(cart, failure[0], failure[1]);
}

async function announce(cart: OldCartPage, card: object, loading: Notice): Promise<boolean> {
  const { entry, gv } = cart;
  const order = entry && draftOf(cart, entry);
  const payer = { uid: gv.user?.uid ?? null, name: cart.name, email: gv.user?.email ?? null, phone: cart.contact };
  const sending = cart.functions.post('/pintent', { ...card, ...payer, orderkey: order?.id, amount: order?.total }, { relay: true });
  const accepted = await within(PATIENCE_MS, sending).catch(error => console.warn('The card was not announced.', error));
  loading.dismiss();
  if (accepted) cart.announced = order;
  else void tell(cart, 'Payment failed (ErrCode#5)', 'Faile to complete the payment. Timeout.');
  return !!accepted;
}
