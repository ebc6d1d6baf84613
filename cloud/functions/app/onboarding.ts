import { denied } from '../../errors';
import { isAdministrator, profileOf, requireSignIn } from '../access';
import { type CloudFunction, Page } from '../function';

/** Where a shop's owner sets up the payment account that the platform has asked for in a message. */
export const getOnboardingLink: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const legalEntityId = input.text('legalEntityId', 200);
    const messages = (await profileOf(context))?.importantMsg;
    const wasAsked = Array.isArray(messages) && messages.some(message => message?.metadata?.legalEntityId === legalEntityId);
    if (!wasAsked && !(await isAdministrator(context))) throw denied('This payment account is not yours.');
    return { url: `${context.functionsBase}/onboarding?${new URLSearchParams({ legalEntityId })}` };
  },
};

/** Stands where the payment provider's own pages would. */
export const onboarding: CloudFunction = {
  get: () =>
    new Page(`<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Payment account</title>
<body style="font: 1.1rem/1.5 system-ui; max-width: 28rem; margin: 20vh auto; padding: 0 1.5rem">
<h1>Payment account</h1>
<p>Payments on this installation are simulated, so there is nothing to set up. You can close this page.</p>`),
};
