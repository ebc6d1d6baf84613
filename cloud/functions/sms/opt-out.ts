// An `sbid` comes from a counter, so anybody can count them up. Hits are therefore limited too, and tell only of the shop.
// They count at each shop: phones share addresses, and all that got another shop's campaign may be opting out.
import { collectionPath, shopPath, type Subscriber } from '#records';
import { OPT_OUT_REASONS, type OptOutShop } from '#records/campaign';
import { notFound } from '../../errors';
import type { Allowance, CloudFunction, Context } from '../function';
import { limitGuesses } from '../guesses';

/** Most people look, and opt out, within an hour after the campaign. */
const LOOKS: Allowance = { times: 60, minutes: 60 };
/** Former staff may have noted the links of all the shop's subscribers. */
const OPT_OUTS: Allowance = { times: 40, minutes: 24 * 60 };
/** At all shops together. A link from a message never misses, and nobody can sign the others' customers up again. */
const MISSES: Allowance = { times: 30, minutes: 60 };

const pathOf = (sbid: string, { documents, limits, address }: Context) =>
  limitGuesses(limits, { [`opt-out misses/${address}`]: MISSES }, async () => {
    const found = await documents.listGroup({ collection: collectionPath<Subscriber>('subscriber'), where: [['sbid', '==', sbid]] });
    return found.at(-1)?.path;
  });

const shopOf = (path: string) => path.split('/')[1];

/** The shop whose message had this link; null when there is no such link. */
export const optOutShop: CloudFunction = {
  async call(input, context): Promise<OptOutShop | null> {
    const { documents, limits, address } = context;
    const path = await pathOf(input.text('sbid'), context);
    if (!path) return null;
    await limits.spend(`opt-out link/${shopOf(path)}/${address}`, LOOKS);
    const shop = await documents.get(shopPath(shopOf(path)));
    return { name: shop?.name ?? '', picture: shop?.imgthumb?.url };
  },
};

export const optOut: CloudFunction = {
  async call(input, context) {
    const { documents, limits, address, now } = context;
    const optReason = input.oneOf('optReason', OPT_OUT_REASONS);
    const path = await pathOf(input.text('sbid'), context);
    if (!path) throw notFound('There is no such link.');
    await limits.spend(`opt-out/${shopOf(path)}/${address}`, OPT_OUTS);
    await documents.update(path, { subscribeStatus: false, optReason, optDate: now });
    return {};
  },
};
