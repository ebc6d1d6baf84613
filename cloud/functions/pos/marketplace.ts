/*
 * Passes a shop's accept, ready and cancel on to the marketplace. Each request first loads the
 * stored order and checks that the caller belongs to its shop and that the marketplace sent it.
 * The call then goes through one shared step that leaves a note per action and order, so that a
 * repeated request is answered without telling the marketplace again.
 */
import { docPath, type Order, orderPath, ordersPath, OrderState } from '#records';
import { isMarketplaceOrder } from '#records/confirm';
import { CloudError, invalid, notFound } from '../../errors';
import { requireMember } from '../access';
import type { CloudFunction, Context } from '../function';
import type { MarketplaceCall } from '../outside';

/**
 * The shop is taken from the stored order, not from the request. Membership is checked before the
 * order's origin, so that outsiders do not learn where it came from.
 */
async function requireOwnOrder(context: Context, order: Order | undefined) {
  if (!order?.detail) throw notFound('There is no such order.');
  await requireMember(context, order.detail.shopkey);
  if (!isMarketplaceOrder(order)) throw invalid('This order did not come from the marketplace.');
  return order.detail;
}

async function tellOnce({ documents, marketplace, now }: Context, call: MarketplaceCall) {
  const { action, orderkey } = call;
  const note = docPath<{ createdDate: Date }>('server/marketplace', action, orderkey);
  // Reading and writing the note in one transaction lets just one of two simultaneous requests be
  // the first.
  const isFirst = await documents.transaction(async transaction => {
    const told = await transaction.get(note);
    if (!told) transaction.set(note, { createdDate: now });
    return !told;
  });
  try {
    if (isFirst) await marketplace.tell(call);
  } catch (error) {
    // Reached only by the request that wrote the note. Without this, a failed call would count as
    // told, and trying again would do nothing.
    await documents.delete(note);
    throw error;
  }
  return { orderkey, action };
}

/** Tells the marketplace how its order stands. Of the posted order only the key counts; the rest is read here. */
const tellMarketplace = (action: string): CloudFunction => ({
  async post(input, context) {
    const orderkey = input.id('orderkey');
    const { shopkey } = await requireOwnOrder(context, await context.documents.get(orderPath(orderkey)));
    return tellOnce(context, { action, shopkey, orderkey });
  },
});

export const uberAcceptOrder = tellMarketplace('accept');
export const uberReadyOrder = tellMarketplace('ready');

export const uberCancelOrder: CloudFunction = {
  async post(input, context) {
    const reason = { canceled: input.text('canceled', 80), cancelReason: input.optionalText('cancelReason') ?? '' };
    // An empty result leaves found undefined. The check below then throws, so found.id is read
    // only for an existing order.
    const [found] = await context.documents.list({
      collection: ordersPath,
      where: [['orderinfo.uberOrderId', '==', input.text('uberOrderId', 200)]],
      limit: 1,
    });
    const { shopkey, state } = await requireOwnOrder(context, found?.data);
    if (state !== OrderState.cancelled) throw new CloudError('FAILED_PRECONDITION', 'This order has not been cancelled.');
    return tellOnce(context, { action: 'cancel', shopkey, orderkey: found.id, ...reason });
  },
};
