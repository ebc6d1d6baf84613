import { invalid } from '../../errors';
import type { Documents } from '../../firestore/documents';
import { type DepositCharge, depositsPath } from '../../functions/bookings/deposits/ledger';
import { conclude } from '../../functions/ordering/cards/conclude';
import { type Charge, chargePath, chargesPath } from '../../functions/ordering/cards/ledger';
import type { BankAnswer } from '../../functions/outside';
import type { Input } from '../../input';
import { authorised, refused } from '../../runner/bank';
import type { LocalCloud } from '../../server';
import { settings } from '../../settings';
import type { Panel } from '../panel';

export const latestCharges = (documents: Documents, limit: number) =>
  documents.list<Charge>({ collection: chargesPath, orderBy: [['createdDate', 'desc']], limit }).map(({ data }) => data);

/** In the form of an order's charge. */
export const latestDeposits = (documents: Documents, limit: number) =>
  documents.list<DepositCharge>({ collection: depositsPath, orderBy: [['createdDate', 'desc']], limit }).map(({ id, data }) => {
    const { status, createdDate, pspReference, cents, booking, source } = data;
    const card = { lastFour: source && 'token' in source ? source.last4 : '' };
    return { reference: id, status, createdDate, pspReference, purchase: { shopkey: booking.shopkey, cents, card, email: booking.email } };
  });

const decide = (answerTo: (attempt: string) => BankAnswer) => (cloud: LocalCloud, project: string, input: Input) => {
  const attempt = input.id('attempt');
  if (settings.cards.address) throw invalid('The payment platform decides that.');
  if (cloud.firestore.project(project).get<Charge>(chargePath(attempt))?.status !== 'pending')
    throw invalid('That payment is not pending.');
  return conclude(attempt, 'pending', answerTo(attempt), cloud.runner.resources(project));
};

/** The card payments, and the bank's word on those that are pending. */
export const charges: Panel = {
  read(cloud, project) {
    const documents = cloud.firestore.project(project);
    const orders = latestCharges(documents, 200).map(({ purchase, ...charge }) => ({
      ...charge,
      purchase: purchase && { ...purchase, entry: undefined },
      order: undefined,
      giftcard: undefined,
    }));
    return [...orders, ...latestDeposits(documents, 200)].sort((a, b) => b.createdDate.getTime() - a.createdDate.getTime());
  },
  actions: { approve: decide(authorised), refuse: decide(() => refused('Declined by the bank')) },
};
