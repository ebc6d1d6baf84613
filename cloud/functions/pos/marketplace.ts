import type { Order } from '#records';
import { invalid, notFound } from '../../errors';
import { requireMember } from '../access';
import type { CloudFunction } from '../function';

/** Tells the marketplace once how its order stands. Of the posted order only the key counts; the rest is read here. */
const tellMarketplace = (action: string): CloudFunction => ({
  post(input, context) {
    const { project, documents, outbox } = context;
    const orderkey = input.id('orderkey');
    const detail = documents.get<Partial<Order>>(`order/${orderkey}`)?.detail;
    if (!detail) throw notFound('There is no such order.');
    requireMember(context, detail.shopkey);
    if (detail.tableName !== 'Uber') throw invalid('This order did not come from the marketplace.');

    const told = outbox.marketplace.list(project).some(call => call.orderkey === orderkey && call.action === action);
    if (!told) outbox.marketplace.add(project, { action, shopkey: detail.shopkey, orderkey });
    return { orderkey, action };
  },
});

export const uberAcceptOrder = tellMarketplace('accept');
