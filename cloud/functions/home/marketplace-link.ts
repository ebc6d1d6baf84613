import { marketplaceTokenPath } from '#records';
import { Input, isObject } from '../../input';
import { requireApprovedShop } from '../access';
import type { CloudFunction, Context } from '../function';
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
async function tokenFor(scope: string, input: Input, context: Context) {
  await requireApprovedShop(context);
  return context.marketplaceAccounts.token({ code: input.text('code', 5000), redirectUri: input.text('redirectUri', 500), scope });
}

export const getUberEatsProvisioningAccessToken: CloudFunction = {
  get: (input, context) => tokenFor('eats.pos_provisioning', input, context),
};

/**
 * The whole system has one token, so it is stored here, where it is known to be the marketplace's own. Anybody can have an account there:
 * that of one without a store would cut off all shops.
 */
export const getUberEatsAccessToken: CloudFunction = {
  async get(input, context) {
    const answer = await tokenFor('eats.store eats.order', input, context);
    const token = new Input(isObject(answer) ? answer : {});
    const accessToken = token.text('access_token', 10_000);
    const found = await context.marketplaceAccounts.stores(accessToken);
    if (isObject(found) && Array.isArray(found['stores']) && found['stores'].length)
      await context.documents.set(marketplaceTokenPath, { loginDate: context.now, accessToken, scope: token.optionalText('scope') });
    return answer;
  },
};

export const marketplaceStores: CloudFunction = {
  async post(input, context) {
    await requireApprovedShop(context);
    return context.marketplaceAccounts.stores(input.text('token', 10_000));
  },
};
