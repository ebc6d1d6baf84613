// Stands in for the payment platform's accounts. It makes no transfers, so all that no statement covers is still pending.
import { type AccountBalance, dateIn, docPath, payoutEventsPath, payoutStatementsPath, shopPath, toDate, withZone } from '#records';
import { netPayout, platformDayStart, settle } from '#records/payouts';
import type { Documents } from '../functions/documents';
import type { BalanceAccounts } from '../functions/outside';
import { payoutEventPath } from '../functions/payouts';

/** A balance that is stored here is the answer, whatever the shop has sold. */
export const fixedBalancePath = (balanceAccountID: string) =>
  docPath<AccountBalance>('server', 'standIns', 'balances', encodeURIComponent(balanceAccountID));

export const localBalances = (documentsOf: () => Documents): BalanceAccounts => ({
  async balancesOf({ balanceAccountID, shopkey }) {
    const documents = documentsOf();
    const fixed = await documents.get(fixedBalancePath(balanceAccountID));
    if (fixed) return [fixed];

    const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
    const newest = await documents.list({ collection: payoutStatementsPath(shopkey), orderBy: [['data.creationDate', 'desc']], limit: 1 });
    const paidOn = toDate(newest.at(0)?.data.data.creationDate);
    const since = paidOn ? platformDayStart(shop, dateIn(shop, paidOn)) : '';
    const found = await documents.list({ collection: payoutEventsPath(shopkey), where: [['eventDate', '>=', since]] });
    const events = found.map(({ data }) => data);
    const settled = await settle(events, shop, reference => documents.get(payoutEventPath(shopkey, reference)));
    return [{ balance: 0, pending: netPayout(settled), reserved: 0 }];
  },
});
