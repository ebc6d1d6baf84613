import type { PageSound } from './parts';

/** A page that was reloaded and not touched since may not play: what was refused then plays at the first tap. */
export function pageSound(url: string, audio = new Audio(url)): PageSound {
  audio.preload = 'auto';
  const start = () =>
    void audio.play().catch((error: Error) => {
      if (error.name === 'NotAllowedError') document.addEventListener('click', start, { once: true, capture: true });
      else if (error.name !== 'AbortError') console.warn(`The sound "${url}" did not play.`, error);
    });
  return {
    play: start,
    repeat() {
      audio.loop = true;
      start();
    },
    stop() {
      document.removeEventListener('click', start, { capture: true });
      audio.loop = false;
      audio.pause();
      audio.currentTime = 0;
    },
  };
}
