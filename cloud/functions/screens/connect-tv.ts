import { shopPath } from '#records';
import { type TvDisplay, tvPath, tvsPath } from '#records/screens';
import { CloudError } from '../../errors';
import { actsForPlatform, isMemberOf, type Requester, requireApprovedShop, requireMember, uidOf } from '../access';
import type { Reader } from '../documents';
import type { CloudFunction, Trigger } from '../function';

const MOST_MATCHES = 10;

/** A `uuid` is no secret: it stands in the shop's public signage lists. So only the people of a shop can take its TV elsewhere. */
async function mayTake(requester: Requester, { shopkey }: TvDisplay) {
  const holder = shopkey && (await requester.documents.get(shopPath(shopkey)));
  return !holder || isMemberOf(holder, uidOf(requester)) || actsForPlatform(requester);
}

const tvsWith = (documents: Reader, field: 'pincode' | 'uuid', code: string) =>
  documents.list({ collection: tvsPath, where: [[field, '==', code]], limit: MOST_MATCHES });

async function findTv(requester: Requester, field: 'pincode' | 'uuid', code: string) {
  const matches = await tvsWith(requester.documents, field, code);
  for (const tv of matches) if (await mayTake(requester, tv.data)) return tv;
  if (matches.length) throw new CloudError('FAILED_PRECONDITION', 'The TV is connected to another shop.');
  return undefined;
}

/** "find" gives the `uuid` of the TV that shows a pin; "claim" gives the TV with a `uuid` to the shop. No such TV: no `uuid`. */
export const connectTv: CloudFunction = {
  async call(input, context) {
    const { caller, documents, limits, address } = context;
    const shopkey = input.id('shopkey');
    await requireMember(context, shopkey);
    await requireApprovedShop(context);

    const find = () => findTv(context, 'pincode', input.text('pincode', 200));
    const claim = () =>
      documents.transaction(async transaction => {
        const tv = await findTv({ caller, documents: transaction }, 'uuid', input.text('uuid', 200));
        const shopname = (await transaction.get(shopPath(shopkey)))?.name;
        const pairing = { shopkey, shopname, name: input.text('name', 200), connect_date: input.text('connect_date', 200) };
        if (tv) transaction.update(tvPath(tv.id), pairing);
        return tv;
      });
    const isSearch = input.oneOf('action', ['find', 'claim']) === 'find';
    const tv = await limits.guess('wrong TV pins', shopkey, address, isSearch ? find : claim);
    return { uuid: tv?.data.uuid };
  },
};

/** Anybody can announce a TV. One that copies another's `uuid` would be paired in its place. */
export const dropCopiedTv: Trigger<TvDisplay> = {
  collection: tvsPath,
  created: ({ id, after }, { documents }) =>
    documents.transaction(async transaction => {
      const namesakes = await tvsWith(transaction, 'uuid', after.uuid);
      if (namesakes.some(other => other.id !== id)) transaction.delete(tvPath(id));
    }),
};
