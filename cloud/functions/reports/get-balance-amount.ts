import { shopsPath } from '#records';
import { denied } from '../../errors';
import { actsForPlatform, isMemberOf, requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';

/** Tells a shop's members what the payment platform holds for it. Only the platform can give a shop an account. */
export const getBalanceAmount: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const balanceAccountID = input.text('balanceAccountID', 200);
    const holders = await context.documents.list({
      collection: shopsPath,
      where: [['EFTPOS.detail.balanceAccID', '==', balanceAccountID]],
    });
    const own = holders.find(({ data }) => isMemberOf(data, uidOf(context)));
    const shop = own ?? ((await actsForPlatform(context)) ? holders[0] : undefined);
    if (!shop) throw denied("This is not your shop's balance account.");
    return { balances: await context.balanceAccounts.balancesOf({ balanceAccountID, shopkey: shop.id }) };
  },
};
