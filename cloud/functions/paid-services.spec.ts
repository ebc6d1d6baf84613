import { expect, it } from 'vitest';
import { projectWith, twoShops } from '../services.fixture';

it('counts what a service is asked for one address in a day, whatever function is called, and whoever is signed in', async () => {
  const { cloud, project, post } = await projectWith(twoShops);
  await cloud.runner.resources(project).limits.spend('questions to paid services', undefined, '127.0.0.1', 2990);
  const sample = { input: { text: 'Order 12' }, voice: {}, audioConfig: {} };
  const ask = (_: unknown, at: number) => post(at % 2 ? 'sam' : 'ada', 'speech/v1beta1/text:synthesize', sample);
  const answers = await Promise.all(Array.from({ length: 12 }, ask));
  expect(answers.filter(({ status }) => status !== 429)).toHaveLength(10);
});
