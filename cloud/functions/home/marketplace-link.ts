import { requireApprovedShop } from '../access';
import type { CloudFunction } from '../function';
import type { MarketplaceAccounts } from '../outside';
import { askService } from '../service-request';

/** The marketplace itself. */
export const marketplaceAccountsAt = (
  settings: Record<'tokenAddress' | 'storesAddress' | 'clientId' | 'key', string>,
): MarketplaceAccounts => ({
  token: ({ code, redirectUri, scope }) =>
    askService('The marketplace', settings.tokenAddress, {
      method: 'POST',
      body: new URLSearchParams({
        grant_type: 'authorization_code',
        client_id: settings.clientId,
        client_secret: settings.key,
        redirect_uri: redirectUri,
        code,
        scope,
      }),
    }),
  stores: token => askService('The marketplace', settings.storesAddress, { headers: { Authorization: `Bearer ${token}` } }),
});

/** Exchanges the code of a sign-in at the marketplace, under the client's secret, which no device holds. */
export const marketplaceToken = (scope: string): CloudFunction => ({
  async get(input, context) {
    await requireApprovedShop(context);
    return context.marketplaceAccounts.token({ code: input.text('code', 5000), redirectUri: input.text('redirectUri', 500), scope });
  },
});

export const marketplaceStores: CloudFunction = {
  async post(input, context) {
    await requireApprovedShop(context);
    return context.marketplaceAccounts.stores(input.text('token', 10_000));
  },
};
