import { invalid } from '../../errors';
import { authorise } from '../../functions/ordering/cards/authorise';
import { chargeOf, isOpen, latestCharges, refuse } from '../../functions/ordering/cards/ledger';
import type { Input } from '../../input';
import type { LocalCloud } from '../../server';
import type { Panel } from '../panel';

/** The card payments, and the bank's word on those that are pending. */
export const charges: Panel = {
  read: (cloud, project) => latestCharges(cloud.firestore.project(project), 200).map(charge => ({ ...charge, order: undefined })),
  actions: {
    approve(cloud, project, input) {
      const { firestore, outbox, push } = cloud;
      authorise(pending(cloud, project, input), { project, documents: firestore.project(project), outbox, push, now: new Date() });
    },
    refuse: (cloud, project, input) => refuse(cloud.firestore.project(project), pending(cloud, project, input), 'Declined by the bank'),
  },
};

function pending(cloud: LocalCloud, project: string, input: Input) {
  const charge = chargeOf(cloud.firestore.project(project), input.id('attempt'));
  if (isOpen(charge) && charge.status === 'pending') return charge;
  throw invalid('That payment is not pending.');
}
