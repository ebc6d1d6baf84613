import { bookingPath, collectionPath, docIn } from '#records';
import { savedCardPath } from '#records/account';
import { CloudError } from '../../../errors';
import { serverTime } from '../../documents';
import type { Job, Resources } from '../../function';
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
  pspReference?: string;
}

export const depositsPath = collectionPath<DepositCharge>('server/payments/deposits');
export const depositPath = (key: string) => docIn(depositsPath, key);

/** Whoever finds a presented charge may ask for it: the gateway answers all alike, and takes the money once. */
export async function askGateway(key: string, { attempt, cents, source, booking, byStaff }: DepositCharge, resources: Resources) {
  if (!source) return undefined;
  const keepCard = !!booking.bookby?.uid && !byStaff;
  const outcome = await resources.deposits.charge({ attempt, cents, source, keepCard }).catch(async (error: unknown) => {
    // No gateway is connected. Left open, the charge would be made on the day that one is.
    if (error instanceof CloudError && error.status === 'UNIMPLEMENTED') await conclude(key, attempt, { status: 'cancelled' }, resources);
    throw error;
  });
  await conclude(key, attempt, outcome, resources);
  return outcome;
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
  const { documents, deposits, now } = resources;
  const paid = await documents.transaction(async transaction => {
    const [charge, taken] = await Promise.all([transaction.get(depositPath(key)), transaction.get(bookingPath(key))]);
    if (charge?.attempt !== attempt) return false;
    if (charge.status !== 'presented' && charge.status !== 'challenged') return charge.status === 'authorised';
    const isPaid = outcome.status === 'authorised';
    // The guest was told that it had failed, and has booked elsewhere.
    const isTooLate = charge.status === 'presented' && now.getTime() - charge.createdDate.getTime() > TOO_LATE_MS;
    // Of two guests at once, the other was first. A wallet has told its guest already that all went well.
    const isLost = isPaid && charge.status === 'presented' && !(await isStillFree(charge.booking, transaction));
    if (isPaid && (taken || isTooLate || isLost)) return 'unneeded';
    if (outcome.status !== 'authorised') {
      transaction.update(depositPath(key), { status: outcome.status === 'refused' ? 'refused' : 'cancelled' });
      return false;
    }
    const { booking } = charge;
    transaction.update(depositPath(key), { status: 'authorised', pspReference: outcome.pspReference, remindAt: answeredBy(now) });
    transaction.create(bookingPath(key), { ...booking, createdDate: serverTime() });
    if (outcome.keptCard && booking.bookby?.uid) transaction.set(savedCardPath(booking.bookby.uid), outcome.keptCard);
    return true;
  });

  if (outcome.status === 'authorised' && paid !== true) await deposits.release(outcome.pspReference);
  // Not before that: the gateway may be away again, and only for an open charge does the job ask it once more.
  if (paid === 'unneeded') await conclude(key, attempt, { status: 'cancelled' }, resources);
}
