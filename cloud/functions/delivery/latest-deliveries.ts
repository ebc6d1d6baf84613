import { completedBetween } from '#records/delivery-log';
import { requireDriver, uidOf } from '../access';
import type { CloudFunction } from '../function';

/** Older apps show of a driver's deliveries from `start` to `end` (ms) only those that are named here. */
export const latestDeliveries: CloudFunction = {
  async call(input, context) {
    await requireDriver(context);
    const [start, end] = ['start', 'end'].map(name => new Date(input.number(name, 0, 1e14)));
    const own = await context.documents.list(completedBetween(start, end, { driver: uidOf(context) }));
    return own.map(({ id }) => id);
  },
};
