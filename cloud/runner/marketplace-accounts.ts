import type { MarketplaceStore } from '#records';
import { invalid } from '../errors';
import type { MarketplaceAccounts } from '../functions/outside';
import type { SimulatedAccount } from '../functions/pos/marketplace-pages';

const store = (id: string, name: string, person: string): MarketplaceStore => ({
  id,
  name,
  contact: { name: person, email: `${id}@example.com`, phone_number: '+61491570156' },
});

/** The example data link a shop to this one. */
export const TAKEN_STORE = store('store-taken', 'Dumpling Lane', 'Mei Chen');

const STORES: Record<SimulatedAccount, MarketplaceStore[]> = {
  one: [store('store-one', 'Corner Kitchen', 'Alex Market')],
  none: [],
  several: ['Robin Day', 'Sam Night'].map(person => store('store-shared', 'Shared Kitchen', person)),
  unlisted: [store('store-unlisted', 'Hidden Kitchen', 'Jo Hidden')],
  taken: [TAKEN_STORE],
};

/** A code and a token begin with their account's name. */
function accountOf(secret: string) {
  const [account] = secret.split(':');
  if (!Object.hasOwn(STORES, account)) throw invalid('The marketplace does not know this sign-in.');
  return account as SimulatedAccount;
}

/** Stands in for the accounts that the simulated sign-in page offers. */
export const simulatedAccounts: MarketplaceAccounts = {
  token: async ({ code, scope }) => ({ access_token: `${accountOf(code)}:${scope}`, scope }),
  async stores(token) {
    const account = accountOf(token);
    return { stores: account === 'unlisted' && !token.includes('provisioning') ? [] : STORES[account] };
  },
};
