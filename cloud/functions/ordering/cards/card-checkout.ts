import { inCents, isEmailAddress } from '#records';
import type { Sale } from '#records/sale';
import type { CheckoutReply } from '#records/payment';
import { invalid } from '../../../errors';
import type { Documents } from '../../../firestore/documents';
import type { Input } from '../../../input';
import { uidOf } from '../../access';
import { type CloudFunction, type Context, LOST_ANSWER } from '../../function';
import { acceptOrder } from '../orders/accept-order';
import { placedBefore } from '../orders/create-order';
import { endChallenge, enteredCard, presentCard } from './bank';
import { cancel, chargeOf, chargesFor, isOpen, type OpenCharge } from './ledger';
import { callersShopper } from './shoppers';

type Terms = Pick<Sale, 'flatSmallFee'>;

/**
 * Charges a card and writes its order; takes a `CheckoutRequest`, a `DetailsRequest` or a `SettleRequest`.
 * The amount and the account that is paid come from the shop's own data, whatever the request says of them.
 */
export const cardCheckout = (terms: Terms = {}): CloudFunction => ({
  post(input, context) {
    if (input.values['settle'] === true) return settle(input, context);
    return input.object('statedata').has('details') ? takeDetails(input, context) : charge(input, context, terms);
  },
});

function charge(input: Input, context: Context, terms: Terms): CheckoutReply | typeof LOST_ANSWER {
  const { documents, now, functionsBase } = context;
  const [reference, attempt] = ['id', 'attempt'].map(name => (input.has(name) ? input.id(name) : documents.newId()));
  const earlier = chargesFor(documents, reference);
  const isRepeated =
    chargeOf(documents, attempt) || placedBefore(documents, reference) || earlier.some(({ status }) => status === 'pending');
  if (isRepeated) return replyFor(documents, reference, attempt);

  const statedata = input.object('statedata');
  const shownCents = statedata.number('amount', 0, 1e10);
  const { total, ...order } = acceptOrder(input.with({ id: reference }), context, { ...terms, byCard: true, shownCents });
  if (order.orderdata.detail.appPayable === false) return { resPayment: { errMsg: 'This shop does not take cards in the app.' } };
  const { card, storedUnder } = cardOf(input, context);
  if (!card) return { resPayment: { errMsg: 'This card cannot be used. Please enter another card.' } };

  const email = statedata.optionalText('shopperEmail', 300)?.trim();
  const purchase = {
    shopkey: order.orderdata.detail.shopkey,
    orderno: order.orderdata.orderinfo.orderno,
    cents: inCents(total),
    card,
    storedUnder,
    uid: uidOf(context),
    email: email && isEmailAddress(email) ? email : undefined,
    origin: new URL(functionsBase).origin,
  };
  for (const abandoned of earlier.filter(isOpen)) cancel(documents, abandoned);
  presentCard({ attempt, reference, status: 'pending', createdDate: now, purchase, order } satisfies OpenCharge, context);
  return card.testCard === 'cut' ? LOST_ANSWER : replyFor(documents, reference, attempt);
}

function cardOf(input: Input, context: Context) {
  const method = input.object('statedata').object('paymentMethod');
  if (!method.has('storedPaymentMethodId')) return { card: enteredCard(method) };

  const storedUnder = input.optionalText('savedCardRef');
  const shopper = callersShopper(storedUnder, context);
  return shopper?.cardId === method.text('storedPaymentMethodId') ? { card: shopper.card, storedUnder } : {};
}

function takeDetails(input: Input, context: Context): CheckoutReply {
  const statedata = input.object('statedata');
  const waiting = chargeOf(context.documents, statedata.id('paymentData'));
  if (waiting?.reference !== input.id('id')) throw invalid('No payment waits for these details.');

  if (isOpen(waiting) && waiting.status === 'challenged') endChallenge(waiting, statedata.object('details'), context);
  return replyFor(context.documents, waiting.reference, waiting.attempt);
}

/** An attempt that is still on its way will find itself cancelled when it arrives. */
function settle(input: Input, { documents, now }: Context): CheckoutReply {
  const [reference, attempt] = [input.id('id'), input.id('attempt')];
  const known = chargeOf(documents, attempt);
  if (!known || known.status === 'challenged') cancel(documents, known ?? { attempt, reference, status: 'cancelled', createdDate: now });
  return replyFor(documents, reference, attempt);
}

/** Where an order's payment stands. Only the attempt that paid learns the stored card's reference. */
function replyFor(documents: Documents, reference: string, attempt: string): CheckoutReply {
  const charges = chargesFor(documents, reference);
  const own = charges.find(charge => charge.attempt === attempt);
  const decisive = charges.find(({ status }) => status === 'authorised' || status === 'pending');
  const placed = placedBefore(documents, reference);
  if (!placed) return { resPayment: (decisive ?? own)?.result };
  return decisive?.status === 'authorised' ? { resPayment: decisive.result, ...placed, shopperRef: own?.shopperRef } : placed;
}
