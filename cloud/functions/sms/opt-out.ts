// An `sbid` comes from a counter, so anybody can count them up. Hits are therefore limited like misses, and tell only of the shop.
import { collectionPath, shopPath, type Subscriber } from '#records';
import { OPT_OUT_REASONS, type OptOutShop } from '#records/campaign';
import { notFound } from '../../errors';
import type { Documents } from '../documents';
import type { Allowance, CloudFunction } from '../function';

const LOOKS: Allowance = { times: 30, minutes: 60 };
const OPT_OUTS: Allowance = { times: 10, minutes: 60 };

const pathOf = async (documents: Documents, sbid: string) =>
  (await documents.listGroup({ collection: collectionPath<Subscriber>('subscriber'), where: [['sbid', '==', sbid]] })).at(-1)?.path;

/** The shop whose message had this link; null when there is no such link. */
export const optOutShop: CloudFunction = {
  async call(input, { documents, limits, address }): Promise<OptOutShop | null> {
    await limits.spend(`opt-out link/${address}`, LOOKS);
    const path = await pathOf(documents, input.text('sbid'));
    if (!path) return null;
    const shop = await documents.get(shopPath(path.split('/')[1]));
    return { name: shop?.name ?? '', picture: shop?.imgthumb?.url };
  },
};

export const optOut: CloudFunction = {
  async call(input, { documents, limits, address, now }) {
    const optReason = input.oneOf('optReason', OPT_OUT_REASONS);
    await limits.spend(`opt-out/${address}`, OPT_OUTS);
    const path = await pathOf(documents, input.text('sbid'));
    if (!path) throw notFound('There is no such link.');
    await documents.update(path, { subscribeStatus: false, optReason, optDate: now });
    return {};
  },
};
