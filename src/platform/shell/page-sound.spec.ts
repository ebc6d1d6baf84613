/*
 * Checks that a refused sound waits for a tap, and that stop cancels the wait.
 */
import { expect, it, vi } from 'vitest';
import { pageSound } from './page-sound';

it.each([
  ['plays once at the first tap', false, 3],
  ['stays silent when it was stopped before the tap', true, 2],
])('a sound that the browser refused %s', async (_, stopped, attempts) => {
  const taps = new EventTarget();
  vi.stubGlobal('document', taps);
  const play = vi.fn().mockRejectedValue({ name: 'NotAllowedError' });
  const sound = pageSound('bell.mp3', { play, pause() {} } as unknown as HTMLAudioElement);
  sound.play();
  sound.repeat();
  // Lets the refusals be handled first, since they add the click listener.
  await new Promise(resolve => setTimeout(resolve));
  if (stopped) sound.stop();
  play.mockResolvedValue(undefined);
  taps.dispatchEvent(new Event('click'));
  taps.dispatchEvent(new Event('click'));
  vi.unstubAllGlobals();
  // Two refused calls share one listener: the first tap makes three, the second adds none.
  expect(play).toHaveBeenCalledTimes(attempts);
});
