import { shopPath } from '#records';
import { OPT_OUT_REASONS, type OptOutShop } from '#records/campaign';
import { notFound } from '../../errors';
import type { CloudFunction, Context } from '../function';
import { withSbid } from './subscribers';

async function subscriberOf(sbid: string, { documents, limits, address }: Context) {
  await limits.spend('opt-out links', undefined, address);
  return (await withSbid(documents, sbid)).at(-1);
}

const shopOf = (path: string) => path.split('/')[1];

/** The shop whose message had this link; null when there is no such link. */
export const optOutShop: CloudFunction = {
  async call(input, context): Promise<OptOutShop | null> {
    const subscriber = await subscriberOf(input.text('sbid'), context);
    if (!subscriber) return null;
    const shop = await context.documents.get(shopPath(shopOf(subscriber.path)));
    return { name: shop?.name ?? '', picture: shop?.imgthumb?.url };
  },
};

export const optOut: CloudFunction = {
  async call(input, context) {
    const optReason = input.oneOf('optReason', OPT_OUT_REASONS);
    const subscriber = await subscriberOf(input.text('sbid'), context);
    if (!subscriber) throw notFound('There is no such link.');
    await context.documents.update(subscriber.path, { subscribeStatus: false, optReason, optDate: context.now });
    return {};
  },
};
