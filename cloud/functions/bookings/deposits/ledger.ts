import { bookingPath, collectionPath, docIn } from '#records';
import { savedCardPath } from '#records/account';
import { CloudError } from '../../../errors';
import { serverTime } from '../../documents';
import type { Job, Resources } from '../../function';
import { giveBack, isForgotten, tellForgotten } from '../../give-back';
import { TOO_LATE_MS } from '../../ordering/cards/conclude';
import type { DepositOutcome, DepositSource } from '../../outside';
import { answeredBy, type Remembered } from '../../reminders';
import { isStillFree, type PaidBooking } from './sent-booking';

/** The latest attempt to pay for a booking, under the booking's id. It is booked before the gateway hears of it. */
export interface DepositCharge extends Remembered {
  attempt: string;
  /** "presented" is on its way to the gateway, "challenged" waits for the guest's wallet. Only "authorised" has moved money. */
  status: 'presented' | 'challenged' | DepositOutcome['status'];
  cents: number;
  booking: PaidBooking;
  /** Staff of the shop have typed in the card of a guest on the phone. Kept with them, it would pay for the next guest. */
  byStaff?: boolean;
  /** What pays, unless a wallet does. */
  source?: DepositSource;
  createdDate: Date;
  /** Of a charge that is still "presented": the money is on its way back. */
  pspReference?: string;
}

export const depositsPath = collectionPath<DepositCharge>('server/payments/deposits');
export const depositPath = (key: string) => docIn(depositsPath, key);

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
  const { attempt, cents, booking, byStaff, pspReference, createdDate } = charge;
  if (pspReference) return { status: 'authorised', pspReference };
  if (!isForgotten(createdDate, resources.now))
    return resources.deposits.charge({ attempt, cents, source, keepCard: !!booking.bookby?.uid && !byStaff });
  await tellForgotten(attempt, paymentOf(charge), resources);
  return { status: 'cancelled' };
}

const paymentOf = ({ booking: { shopkey }, cents }: DepositCharge) => ({ shopkey, cents, goods: 'a booking that was not made' });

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
  const { documents, deposits, now } = resources;
  const unneeded = await documents.transaction(async transaction => {
    const [charge, taken] = await Promise.all([transaction.get(depositPath(key)), transaction.get(bookingPath(key))]);
    // Another cloud may share the gateway's account.
    if (!charge) return undefined;
    const isOpen = charge.attempt === attempt && (charge.status === 'presented' || charge.status === 'challenged');
    if (outcome.status !== 'authorised') {
      if (isOpen) transaction.update(depositPath(key), { status: outcome.status });
      return undefined;
    }
    if (!isOpen) return charge.attempt === attempt && charge.status === 'authorised' ? undefined : charge;

    const { booking, status, createdDate, pspReference: isGoingBack } = charge;
    // The guest was told that it had failed, and has booked elsewhere.
    const isTooLate = status === 'presented' && now.getTime() - createdDate.getTime() > TOO_LATE_MS;
    // Of two guests at once, the other was first. A wallet has told its guest already that all went well.
    const isLost = status === 'presented' && !(await isStillFree(booking, transaction));
    const { pspReference, keptCard } = outcome;
    if (taken || isGoingBack || isTooLate || isLost) {
      transaction.update(depositPath(key), { pspReference });
      return charge;
    }
    transaction.update(depositPath(key), { status: 'authorised', pspReference, remindAt: answeredBy(now) });
    transaction.create(bookingPath(key), { ...booking, createdDate: serverTime() });
    if (keptCard && booking.bookby?.uid) transaction.set(savedCardPath(booking.bookby.uid), keptCard);
    return undefined;
  });
  if (outcome.status !== 'authorised' || !unneeded) return;

  await giveBack(deposits, outcome.pspReference, paymentOf(unneeded), resources);
  // Not before that: the gateway may be away again, and only for an open charge does the job ask it once more.
  await conclude(key, attempt, { status: 'cancelled' }, resources);
}
