import { denied } from '../../errors';
import { Input, isObject } from '../../input';
import { isAdministrator, profileOf, requireSignIn } from '../access';
import { type CloudFunction, plainPage } from '../function';
import type { Onboarding } from '../outside';
import { askService } from '../service-request';

/** The payment platform's own pages. */
export const onboardingAt = ({ address, key }: { address: string; key: string }): Onboarding => ({
  async linkFor(legalEntityId) {
    const answer = await askService(
      'The payment platform',
      `${address}/legalEntities/${encodeURIComponent(legalEntityId)}/onboardingLinks`,
      {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', 'X-API-Key': key },
        body: '{}',
      },
    );
    return new Input(isObject(answer) ? answer : {}).text('url', 5000);
  },
});

/** Where a shop's owner sets up the payment account that the platform has asked for in a message, and names his bank account. */
export const getOnboardingLink: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const legalEntityId = input.text('legalEntityId', 200);
    const messages = (await profileOf(context))?.importantMsg;
    const wasAsked = Array.isArray(messages) && messages.some(message => message?.metadata?.legalEntityId === legalEntityId);
    if (!wasAsked && !(await isAdministrator(context))) throw denied('This payment account is not yours.');
    return { url: new URL(await context.onboarding.linkFor(legalEntityId), `${context.functionsBase}/`).href };
  },
};

/** Stands where the payment provider's own pages would. */
export const onboarding: CloudFunction = {
  isPage: true,
  get: () =>
    plainPage('Payment account', 'Payments on this installation are simulated, so there is nothing to set up. You can close this page.'),
};
