/*
 * Looks up which shops hold a balance account, lets a member of one of them or somebody acting for
 * the platform through, and only then asks the payment platform for the amounts. The account ID
 * comes from the caller, so that lookup is what ties it to a shop.
 */
import { shopsPath } from '#records';
import { CURRENCY } from '#records/payment';
import { denied } from '../../errors';
import { isObject } from '../../input';
import { actsForPlatform, isMemberOf, requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';
import type { BalanceAccounts } from '../outside';
import { askService } from '../service-request';

/** The payment platform's own books. It keeps one balance for each currency. */
export const balancesAt = ({ address, key }: { address: string; key: string }): BalanceAccounts => ({
  async balancesOf({ balanceAccountID }) {
    // Encoded, as a slash or question mark in the ID would otherwise change which address is
    // asked.
    const account = `${address}/balanceAccounts/${encodeURIComponent(balanceAccountID)}`;
    const answer = await askService('The payment platform', account, { headers: { 'X-API-Key': key } });
    const balances = isObject(answer) && Array.isArray(answer['balances']) ? answer['balances'].filter(isObject) : [];
    // A missing or unreadable amount counts as 0.
    const cents = (balance: Record<string, unknown>, name: string) => Number(balance[name]) || 0;
    return balances
      .filter(({ currency }) => currency === CURRENCY)
      .map(found => ({ balance: cents(found, 'balance'), pending: cents(found, 'pending'), reserved: cents(found, 'reserved') }));
  },
});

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
    // The caller's own shop goes first. An account that no shop holds is denied even to the
    // platform.
    const shop = own ?? ((await actsForPlatform(context)) ? holders[0] : undefined);
    if (!shop) throw denied("This is not your shop's balance account.");
    return { balances: await context.balanceAccounts.balancesOf({ balanceAccountID, shopkey: shop.id }) };
  },
};
