/*
 * Passes prompts to a text AI over HTTP. `textAiAt` binds an address and key into a `TextAi`, and
 * the endpoint asks the one in its context.
 */
import { denied } from '../../errors';
import { profileOf, requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import type { TextAi } from '../outside';
import { askService } from '../service-request';

/** The service itself. */
export const textAiAt = ({ address, key }: { address: string; key: string }): TextAi => ({
  ask: (path, request) =>
    askService('The text AI', address + path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
      body: JSON.stringify(request),
    }),
});

/** Hands a developer's request on to the text AI, whose key no device holds. */
export const textCompletion: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    if (!(await profileOf(context))?.developer) throw denied('This is for developers.');
    // `prompt` comes last so that the checked text replaces the raw one; the caller's other values
    // go on as sent.
    return context.textAi.ask('/v1/completions', { ...input.values, prompt: input.text('prompt', 5000) });
  },
};
