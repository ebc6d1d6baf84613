import { completedBetween } from '#records/delivery-log';
import { requireDriver, uidOf } from '../access';
import type { CloudFunction } from '../function';

/** The ids of the caller's own among all drivers' latest deliveries from `start` to `end` (ms). The others' addresses stay here. */
export const latestDeliveries: CloudFunction = {
  async call(input, context) {
    await requireDriver(context);
    const [start, end] = ['start', 'end'].map(name => new Date(input.number(name, 0, 1e14)));
    const latest = await context.documents.list(completedBetween(start, end, { latest: true }));
    return latest.filter(({ data }) => data.delivery?.uid === uidOf(context)).map(({ id }) => id);
  },
};
