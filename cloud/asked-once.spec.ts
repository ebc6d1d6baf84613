import { expect, it, onTestFinished, vi } from 'vitest';
import { askedOnceAMinute } from './asked-once';

it('asks a service once for all who come within a minute, and anew after a failure', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const ask = vi.fn(async (name: string) => `${name} ${ask.mock.calls.length}`);
  const shared = askedOnceAMinute(ask);
  const bothAsk = () =>
    Promise.allSettled([shared('a'), shared('a')]).then(answers => answers.map(answer => 'value' in answer && answer.value));

  ask.mockRejectedValueOnce(new Error('No answer'));
  expect([await bothAsk(), await bothAsk(), await shared('b'), await shared('a')]).toEqual([[false, false], ['a 2', 'a 2'], 'b 3', 'a 2']);
  vi.advanceTimersByTime(60_000);
  expect(await bothAsk()).toEqual(['a 4', 'a 4']);
});
