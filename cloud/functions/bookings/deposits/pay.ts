// Both callables take the booking and its id (`booking`, `bookingkey`) beside the payment, and charge once for each id.
import { bookingPath, inCents } from '#records';
import { savedCardPath } from '#records/account';
import { type DepositAnswer, partySize, type WalletAnswer } from '#records/bookings';
import { denied, invalid } from '../../../errors';
import type { Input } from '../../../input';
import { uidOf } from '../../access';
import { type CloudFunction, type Context, LOST_ANSWER } from '../../function';
import type { DepositSource } from '../../outside';
import { payByCard } from '../../paid-services';
import { askGateway, conclude, type DepositCharge, depositPath, isPrepared } from './ledger';
import { acceptBooking, isStillFree } from './sent-booking';

const TAKEN = 'Somebody else has just booked this. Please choose another time or table.';

/** Charges a new card, the caller's saved one or Apple Pay, and writes the booking. */
export const directpay: CloudFunction = {
  async call(input, context): Promise<DepositAnswer | typeof LOST_ANSWER> {
    input.oneOf('chargefor', ['booking']);
    const shopkey = input.object('booking').id('shopkey');
    // Whoever has paid, and asks again as he got no answer, must not read that nothing was charged.
    const earlier = await standing(input.id('bookingkey'), context);
    if (earlier.result === 'success') return earlier;
    return payByCard(
      shopkey,
      context,
      () => pay(input, context),
      answer => answer !== LOST_ANSWER && answer.result === 'failed',
    );
  },
};

async function pay(input: Input, context: Context): Promise<DepositAnswer | typeof LOST_ANSWER> {
  const key = input.id('bookingkey');
  const begun = await begin(key, input, context, await sourceOf(input, context));
  if ('result' in begun) return begun;
  const outcome = await askGateway(key, begun, context);
  if (outcome?.status === 'authorised' && outcome.losesAnswer) return LOST_ANSWER;
  const answer = await standing(key, context);
  // Meanwhile another guest was faster, and the money has gone back.
  if (outcome?.status === 'authorised' && answer.result === 'incomplete') throw denied(TAKEN);
  return answer;
}

/** Prepares the payment that a browser's wallet confirms. The booking is written when the gateway tells of it. */
export const bookdirectPay: CloudFunction = {
  async call(input, context): Promise<WalletAnswer> {
    const key = input.id('bookingkey');
    const begun = await begin(key, input, context);
    if ('result' in begun) return begun;
    const { attempt, cents, booking } = begun;
    const description = `${booking.shopname} Deposit (${partySize(booking)} person)`;
    return { client_secret: await context.deposits.prepare({ attempt, reference: key, cents, description }) };
  },
};

/** Where the gateway tells of a wallet's payment, whether or not the guest's browser is still open. It repeats for days what gets no thanks. */
export const gatewayEvents: CloudFunction = {
  async post(input, context) {
    const paid = await context.deposits.readPayment(input, payment => isPrepared(payment, context.documents));
    if (paid) await conclude(paid.reference, paid.attempt, { status: 'authorised', pspReference: paid.pspReference }, context);
    return { received: true };
  },
};

/** Books a new attempt; or answers at once, when there is nothing to charge. */
async function begin(key: string, input: Input, context: Context, source?: DepositSource): Promise<DepositCharge | DepositAnswer> {
  const { documents, now } = context;
  const earlier = await standing(key, context);
  if (earlier.result === 'success') return earlier;

  const { booking, byStaff, cents } = await acceptBooking(input.object('booking'), context);
  if (byStaff && source && 'pmid' in source) throw denied("Please type in the guest's card.");
  if (!cents || Math.abs(cents - inCents(input.number('amount', 0, 1e8))) > 1) return { result: 'changed' };
  // Each attempt is kept, paid or not.
  await context.limits.spend('writes', booking.shopkey, context.address);
  if (!(await isStillFree(booking, documents))) throw denied(TAKEN);

  const charge: DepositCharge = {
    attempt: documents.newId(),
    status: source ? 'presented' : 'challenged',
    cents,
    booking,
    byStaff,
    source,
    createdDate: now,
  };
  const isBooked = await documents.transaction(async transaction => {
    const [other, taken] = await Promise.all([transaction.get(depositPath(key)), transaction.get(bookingPath(key))]);
    if (other?.status === 'presented' || other?.status === 'authorised') return false;
    if (taken) throw invalid('That booking exists already.');
    transaction.set(depositPath(key), { ...charge, earlier: other ? [...(other.earlier ?? []), other.attempt] : [] });
    return true;
  });
  return isBooked ? charge : standing(key, context);
}

/** Where the booking's payment stands once the gateway has answered. */
async function standing(key: string, context: Context): Promise<DepositAnswer> {
  let charge = await context.documents.get(depositPath(key));
  if (charge?.status === 'presented') {
    await askGateway(key, charge, context);
    charge = await context.documents.get(depositPath(key));
  }
  return { result: charge?.status === 'authorised' ? 'success' : charge?.status === 'refused' ? 'failed' : 'incomplete' };
}

/** A saved card is the caller's own, whichever the request names. */
async function sourceOf(input: Input, context: Context): Promise<DepositSource> {
  if (input.oneOf('type', ['applepay', 'token']) === 'applepay') return { applePay: input.object('token').text('pk_token', 20_000) };
  if (input.has('token'))
    return { token: input.text('token', 200), brand: input.optionalText('brand', 40), last4: input.optionalText('last4', 4) };

  const uid = uidOf(context);
  const saved = uid && (await context.documents.get(savedCardPath(uid)));
  if (!saved) throw denied('You have no saved card.');
  return { cid: saved.cid, pmid: saved.pmid };
}
