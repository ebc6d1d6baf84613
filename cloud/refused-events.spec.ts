import { expect, it, onTestFinished, vi } from 'vitest';
import { logRefusedEvent } from './refused-events';

it('tells each reason once in ten minutes, however many events a stranger sends', () => {
  const [logged, clock] = [vi.spyOn(console, 'warn').mockReturnValue(), vi.spyOn(Date, 'now')];
  onTestFinished(() => [logged, clock].forEach(spy => spy.mockRestore()));
  for (const minute of [0, 1, 9, 11]) {
    clock.mockReturnValue(Date.UTC(2026, 0, 1, 12, minute));
    for (const why of ['one', 'other', 'one']) logRefusedEvent(why);
  }
  expect(logged.mock.calls.flat().map(line => line.split(' ').at(-1))).toEqual(['one', 'other', 'one', 'other']);
});
