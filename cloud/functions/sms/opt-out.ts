// Older `sbid`s come from a counter, so anybody can count them up. Hits are therefore limited too, and tell only of the shop.
// They count at each shop: phones share addresses, and all that got another shop's campaign may be opting out.
import { shopPath } from '#records';
import { OPT_OUT_REASONS, type OptOutShop } from '#records/campaign';
import { notFound } from '../../errors';
import type { Allowance, CloudFunction, Context } from '../function';
import { limitGuesses } from '../guesses';
import { tellStaffDaily } from '../tell-staff';
import { withSbid } from './subscribers';

/** Most people look, and opt out, within an hour after the campaign. */
const LOOKS: Allowance = { times: 60, minutes: 60 };
/** Former staff may have noted the links of all the shop's subscribers. */
const OPT_OUTS: Allowance = { times: 40, minutes: 24 * 60 };
/** At all shops together. A link from a message never misses, and nobody can sign the others' customers up again. */
const MISSES: Allowance = { times: 30, minutes: 24 * 60, thenHourly: 3 };
/** More customers of one shop opt out within a day only after a large campaign, or when somebody with many addresses signs them all off. */
const UNNOTICED: Allowance = { times: 100, minutes: 24 * 60 };
const MANY =
  `More than ${UNNOTICED.times} customers have opted out of your text messages within a day. If you have not just sent a large campaign, somebody ` +
  'else may be doing that: please write to Servora.';

const subscriberOf = (sbid: string, { documents, limits, address }: Context) =>
  limitGuesses(limits, { [`opt-out misses/${address}`]: MISSES }, async () => (await withSbid(documents, sbid)).at(-1));

const shopOf = (path: string) => path.split('/')[1];

/** The shop whose message had this link; null when there is no such link. */
export const optOutShop: CloudFunction = {
  async call(input, context): Promise<OptOutShop | null> {
    const { documents, limits, address } = context;
    const subscriber = await subscriberOf(input.text('sbid'), context);
    if (!subscriber) return null;
    const shopkey = shopOf(subscriber.path);
    await limits.spend(`opt-out link/${shopkey}/${address}`, LOOKS);
    const shop = await documents.get(shopPath(shopkey));
    return { name: shop?.name ?? '', picture: shop?.imgthumb?.url };
  },
};

export const optOut: CloudFunction = {
  async call(input, context) {
    const { documents, limits, address, now } = context;
    const optReason = input.oneOf('optReason', OPT_OUT_REASONS);
    const subscriber = await subscriberOf(input.text('sbid'), context);
    if (!subscriber) throw notFound('There is no such link.');
    const shopkey = shopOf(subscriber.path);
    await limits.spend(`opt-out/${shopkey}/${address}`, OPT_OUTS);
    await documents.update(subscriber.path, { subscribeStatus: false, optReason, optDate: now });
    if (subscriber.data.subscribeStatus)
      await limits.spend(`opted out/${shopkey}`, UNNOTICED).catch(() => tellStaffDaily(shopkey, 'opt-outs', MANY, context));
    return {};
  },
};
