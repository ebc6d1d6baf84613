// An `sbid` comes from a counter, so anybody can count them up. Hits are therefore limited like misses, and tell only of the shop.
// They count at each shop: phones share addresses, and all that got another shop's campaign may be opting out.
import { collectionPath, shopPath, type Subscriber } from '#records';
import { OPT_OUT_REASONS, type OptOutShop } from '#records/campaign';
import { notFound } from '../../errors';
import type { Documents } from '../documents';
import type { Allowance, CloudFunction } from '../function';

const LOOKS: Allowance = { times: 30, minutes: 60 };
const OPT_OUTS: Allowance = { times: 10, minutes: 60 };

const pathOf = async (documents: Documents, sbid: string) =>
  (await documents.listGroup({ collection: collectionPath<Subscriber>('subscriber'), where: [['sbid', '==', sbid]] })).at(-1)?.path;

const shopOf = (path = '') => path.split('/')[1] ?? '';

/** The shop whose message had this link; null when there is no such link. */
export const optOutShop: CloudFunction = {
  async call(input, { documents, limits, address }): Promise<OptOutShop | null> {
    const path = await pathOf(documents, input.text('sbid'));
    await limits.spend(`opt-out link/${shopOf(path)}/${address}`, LOOKS);
    if (!path) return null;
    const shop = await documents.get(shopPath(shopOf(path)));
    return { name: shop?.name ?? '', picture: shop?.imgthumb?.url };
  },
};

export const optOut: CloudFunction = {
  async call(input, { documents, limits, address, now }) {
    const optReason = input.oneOf('optReason', OPT_OUT_REASONS);
    const path = await pathOf(documents, input.text('sbid'));
    await limits.spend(`opt-out/${shopOf(path)}/${address}`, OPT_OUTS);
    if (!path) throw notFound('There is no such link.');
    await documents.update(path, { subscribeStatus: false, optReason, optDate: now });
    return {};
  },
};
