import { bookingPath, collectionPath, docIn } from '#records';
import { savedCardPath } from '#records/account';
import { CloudError } from '../../../errors';
import { type Reader, serverTime } from '../../documents';
import type { Job, Resources } from '../../function';
import { giveBack, owe, TOO_LATE_MS } from '../../ordering/cards/conclude';
import { isForgotten, tellOfForgotten } from '../../ordering/cards/forgotten';
import { type Charge, chargeOf } from '../../ordering/cards/ledger';
import type { DepositOutcome, DepositSource, PreparedPayment } from '../../outside';
import { answeredBy, type Remembered } from '../../reminders';
import { isStillFree, type PaidBooking } from './sent-booking';

/** The latest attempt to pay for a booking, under the booking's id. It is booked before the gateway hears of it. */
export interface DepositCharge extends Remembered {
  attempt: string;
  /** Those before it, which a wallet may have paid all the same. Missing on older deposits. */
  earlier?: string[];
  /** "presented" is on its way to the gateway, "challenged" waits for the guest's wallet. Only "authorised" has moved money. */
  status: 'presented' | 'challenged' | DepositOutcome['status'];
  cents: number;
  booking: PaidBooking;
  /** Staff of the shop have typed in the card of a guest on the phone. Kept with them, it would pay for the next guest. */
  byStaff?: boolean;
  /** What pays, unless a wallet does. */
  source?: DepositSource;
  createdDate: Date;
  pspReference?: string;
}

export const depositsPath = collectionPath<DepositCharge>('server/payments/deposits');
export const depositPath = (key: string) => docIn(depositsPath, key);

/** Nobody but the gateway is told what an attempt is called, so whoever names one has it from there. */
export async function isPrepared({ attempt, reference }: PreparedPayment, documents: Reader) {
  const charge = await documents.get(depositPath(reference));
  return !!charge && (charge.attempt === attempt || (charge.earlier?.includes(attempt) ?? true));
}

/** Whoever finds a presented charge may ask for it: the gateway answers all alike, and takes the money once. */
export async function askGateway(key: string, charge: DepositCharge, resources: Resources) {
  if (!charge.source) return undefined;
  const outcome = await outcomeOf(charge, charge.source, resources).catch(async (error: unknown) => {
    // No money has moved. Left open, the charge would be made on the day that the gateway is connected, or takes its key.
    if (error instanceof CloudError && ['UNIMPLEMENTED', 'FAILED_PRECONDITION'].includes(error.status))
      await conclude(key, charge.attempt, { status: 'cancelled' }, resources);
    throw error;
  });
  await conclude(key, charge.attempt, outcome, resources);
  return outcome;
}

async function outcomeOf(charge: DepositCharge, source: DepositSource, resources: Resources): Promise<DepositOutcome> {
  const { attempt, cents, booking, byStaff, createdDate } = charge;
  if (!isForgotten(createdDate, resources.now))
    return resources.deposits.charge({ attempt, cents, source, keepCard: !!booking.bookby?.uid && !byStaff });
  await tellOfForgotten(booking.shopkey, attempt, cents, 'a deposit', resources);
  return { status: 'cancelled' };
}

/** A run may end between asking the gateway and booking its answer. Then money may have moved, and the booking is still owed. */
export const finishDeposits: Job = {
  schedule: { everyMinutes: 5 },
  async run(resources) {
    const left = await resources.documents.list({ collection: depositsPath, where: [['status', '==', 'presented']] });
    const tell = (error: unknown) => console.error('A deposit was not finished.', error);
    await Promise.all(left.map(({ id, data }) => askGateway(id, data, resources).catch(tell)));
  },
};

/** Books the money and writes the booking in one commit. Money that has no booking to pay for is given back. */
export async function conclude(key: string, attempt: string, outcome: DepositOutcome, resources: Resources): Promise<void> {
  const { documents, now } = resources;
  const owed = await documents.transaction(async transaction => {
    const [charge, taken, unneeded] = await Promise.all([
      transaction.get(depositPath(key)),
      transaction.get(bookingPath(key)),
      chargeOf(transaction, attempt),
    ]);
    // Another cloud may share the gateway's account.
    if (!charge || unneeded) return undefined;
    const { status, createdDate, booking } = charge;
    const isOpen = charge.attempt === attempt && (status === 'presented' || status === 'challenged');
    if (outcome.status !== 'authorised') {
      if (isOpen) transaction.update(depositPath(key), { status: outcome.status });
      return undefined;
    }
    if (charge.attempt === attempt && status === 'authorised') return undefined;

    // The guest was told that it had failed, and has booked elsewhere.
    const isTooLate = status === 'presented' && now.getTime() - createdDate.getTime() > TOO_LATE_MS;
    // Of two guests at once, the other was first. A wallet has told its guest already that all went well.
    const isLost = status === 'presented' && !(await isStillFree(booking, transaction));
    const { pspReference, keptCard } = outcome;
    if (!isOpen || taken || isTooLate || isLost) {
      if (isOpen) transaction.update(depositPath(key), { status: 'cancelled' });
      return owe(transaction, chargeFor(key, attempt, charge), outcome);
    }
    transaction.update(depositPath(key), { status: 'authorised', pspReference, remindAt: answeredBy(now) });
    transaction.create(bookingPath(key), { ...booking, createdDate: serverTime() });
    if (keptCard && booking.bookby?.uid) transaction.set(savedCardPath(booking.bookby.uid), keptCard);
    return undefined;
  });
  if (owed) await giveBack(owed, resources);
}

/** In the form of an order's, without a number. */
function chargeFor(reference: string, attempt: string, { status, createdDate, cents, booking, source }: DepositCharge): Charge {
  const lastFour = (source && 'token' in source && source.last4) || '';
  const card = { type: 'scheme', token: '', lastFour, expiryMonth: '', expiryYear: '' };
  return { attempt, reference, status, createdDate, purchase: { shopkey: booking.shopkey, orderno: '', cents, card } };
}
