// These stand where the marketplace's own sign-in and sign-out pages would.
import { uuid } from '#records';
import { rich } from '#records/markup';
import { invalid } from '../../errors';
import { type CloudFunction, plainPage } from '../function';

export const marketplaceSignIn: CloudFunction = {
  get(input) {
    const back = URL.parse(input.text('redirect_uri', 500));
    if (!back || !/^(https?|capacitor):$/.test(back.protocol)) throw invalid('The address to return to cannot be used.');
    const allowed = new URL(`?code=${uuid()}`, back);
    return plainPage(
      'Delivery marketplace',
      rich`The marketplace of this installation is simulated. May ${back.host} manage your store?
<p><a href="${allowed.href}">Allow</a> · <a href="${back.href}">Deny</a>`,
    );
  },
};

export const marketplaceSignOut: CloudFunction = {
  get: () => plainPage('Delivery marketplace', 'You are signed out. You can close this page.'),
};
