// These stand where the marketplace's own sign-in and sign-out pages would.
import { uuid } from '#records';
import { rich } from '#records/markup';
import { invalid } from '../../errors';
import { type CloudFunction, plainPage } from '../function';

/**
 * Travels as the part before the colon in the code that the page hands back.
 */
export type SimulatedAccount = 'one' | 'none' | 'several' | 'unlisted' | 'taken';

export const marketplaceSignIn: CloudFunction = {
  isPage: true,
  get(input) {
    const back = URL.parse(input.text('redirect_uri', 500));
    // URL.parse gives null for text that is no address, so one check covers both cases. The
    // protocol matters because this address becomes the target of the links below.
    if (!back || !/^(https?|capacitor):$/.test(back.protocol)) throw invalid('The address to return to cannot be used.');
    const state = input.optionalText('state');
    // A relative address that is only a query replaces the whole query of the return address and
    // keeps its path: /link?x=1 with state s1 becomes /link?code=one%3A…&state=s1. An empty or
    // absent state is left out.
    const as = (account: SimulatedAccount) =>
      new URL(`?${new URLSearchParams({ code: `${account}:${uuid()}`, ...(state && { state }) })}`, back).href;
    return plainPage(
      'Delivery marketplace',
      rich`The marketplace of this installation is simulated. May ${back.host} manage your store?
<p><a href="${as('one')}">Allow</a> · <a href="${back.href}">Deny</a>
<p>Or sign in with an account that has <a href="${as('none')}">no store</a>, <a href="${as('several')}">several stores</a>,
<a href="${as('unlisted')}">a store that is not listed</a> or <a href="${as('taken')}">a store that another shop has linked</a>.`,
    );
  },
};

export const marketplaceSignOut: CloudFunction = {
  isPage: true,
  get: () => plainPage('Delivery marketplace', 'You are signed out. You can close this page.'),
};
