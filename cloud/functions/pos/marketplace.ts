import { docPath, orderPath } from '#records';
import { invalid, notFound } from '../../errors';
import { requireMember } from '../access';
import type { CloudFunction } from '../function';

/** Tells the marketplace once how its order stands. Of the posted order only the key counts; the rest is read here. */
const tellMarketplace = (action: string): CloudFunction => ({
  async post(input, context) {
    const { documents, marketplace, now } = context;
    const orderkey = input.id('orderkey');
    const detail = (await documents.get(orderPath(orderkey)))?.detail;
    if (!detail) throw notFound('There is no such order.');
    await requireMember(context, detail.shopkey);
    if (detail.tableName !== 'Uber') throw invalid('This order did not come from the marketplace.');

    const note = docPath<{ createdDate: Date }>('server/marketplace', action, orderkey);
    const isFirst = await documents.transaction(async transaction => {
      const told = await transaction.get(note);
      if (!told) transaction.set(note, { createdDate: now });
      return !told;
    });
    try {
      if (isFirst) await marketplace.tell({ action, shopkey: detail.shopkey, orderkey });
    } catch (error) {
      await documents.delete(note);
      throw error;
    }
    return { orderkey, action };
  },
});

export const uberAcceptOrder = tellMarketplace('accept');
export const uberReadyOrder = tellMarketplace('ready');
