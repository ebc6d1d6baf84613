import { shopPath } from '#records';
import { tvPath, tvsPath } from '#records/screens';
import { requireApprovedShop, requireMember } from '../access';
import type { Allowance, CloudFunction } from '../function';
import { limitGuesses } from '../guesses';

const WRONG_CODES: Allowance = { times: 10, minutes: 30 };

/**
 * "find" gives the `uuid` of the TV that shows a pin; "claim" gives the TV with a `uuid` to the shop, whoever had it before.
 * Either answers without a `uuid` when there is no such TV.
 */
export const connectTv: CloudFunction = {
  async call(input, context) {
    const { documents, limits, sender } = context;
    const shopkey = input.id('shopkey');
    const action = input.oneOf('action', ['find', 'claim']);
    const field = action === 'find' ? 'pincode' : 'uuid';
    const code = input.text(field, 200);
    await requireMember(context, shopkey);
    await requireApprovedShop(context);

    const counts = { [`tv/caller/${sender}`]: WRONG_CODES, [`tv/shop/${shopkey}`]: WRONG_CODES };
    const tv = await limitGuesses(limits, counts, async () =>
      (await documents.list({ collection: tvsPath, where: [[field, '==', code]], limit: 1 })).at(0),
    );
    if (tv && action === 'claim') {
      const shopname = (await documents.get(shopPath(shopkey)))?.name;
      await documents.update(tvPath(tv.id), {
        shopkey,
        shopname,
        name: input.text('name', 200),
        connect_date: input.text('connect_date', 200),
      });
    }
    return { uuid: tv?.data.uuid };
  },
};
