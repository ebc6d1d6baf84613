import { notFound } from '../../errors';
import { requireApprovedShop } from '../access';
import type { CloudFunction } from '../function';
import type { Speech } from '../outside';
import { askService } from '../service-request';

const PATH = '/v1beta1/text:synthesize';

/** The service itself. */
export const speechAt = ({ address, key }: { address: string; key: string }): Speech => ({
  synthesize: request =>
    askService('The speech service', address + PATH, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'X-Goog-Api-Key': key },
      body: JSON.stringify(request),
    }),
});

/** Hands a sample call on to the speech service, whose key no device holds. */
export const speech: CloudFunction = {
  async post(input, context) {
    if (context.path !== PATH) throw notFound('There is no such request.');
    await requireApprovedShop(context);
    return context.speech.synthesize({
      input: { text: input.object('input').text('text', 1000) },
      voice: input.object('voice').values,
      audioConfig: input.object('audioConfig').values,
    });
  },
};
