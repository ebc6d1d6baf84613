import { invalid } from '../../errors';
import type { Documents } from '../../firestore/documents';
import { conclude } from '../../functions/ordering/cards/conclude';
import { type Charge, chargePath, chargesPath } from '../../functions/ordering/cards/ledger';
import type { BankAnswer } from '../../functions/outside';
import type { Input } from '../../input';
import { authorised, refused } from '../../runner/bank';
import type { LocalCloud } from '../../server';
import type { Panel } from '../panel';

export const latestCharges = (documents: Documents, limit: number) =>
  documents.list<Charge>({ collection: chargesPath, orderBy: [['createdDate', 'desc']], limit }).map(({ data }) => data);

const decide = (answerTo: (attempt: string) => BankAnswer) => (cloud: LocalCloud, project: string, input: Input) => {
  const attempt = input.id('attempt');
  if (cloud.firestore.project(project).get<Charge>(chargePath(attempt))?.status !== 'pending')
    throw invalid('That payment is not pending.');
  return conclude(attempt, 'pending', answerTo(attempt), cloud.runner.resources(project));
};

/** The card payments, and the bank's word on those that are pending. */
export const charges: Panel = {
  read: (cloud, project) =>
    latestCharges(cloud.firestore.project(project), 200).map(charge => ({ ...charge, order: undefined, giftcard: undefined })),
  actions: { approve: decide(authorised), refuse: decide(() => refused('Declined by the bank')) },
};
