import { CloudError, denied } from '../../errors';
import { profileOf, requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import type { TextAi } from '../outside';

const PATIENCE_MS = 60_000;

/** The service itself. */
export const textAiAt = ({ address, key }: { address: string; key: string }): TextAi => ({
  async ask(path, request) {
    const response = await fetch(address + path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
      body: JSON.stringify(request),
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    if (!response.ok) throw new CloudError('UNAVAILABLE', `The text AI answered with status ${response.status}.`);
    return response.json();
  },
});

/** Hands a developer's request on to the text AI, whose key no device holds. */
export const textCompletion: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    if (!(await profileOf(context))?.developer) throw denied('This is for developers.');
    return context.textAi.ask('/v1/completions', { ...input.values, prompt: input.text('prompt', 5000) });
  },
};
