/*
 * Puts the video service's player script into the page and hands out the global object that the
 * script leaves there. Calls made while it loads share one promise, and a library that is already
 * present is returned without a second script tag.
 */
import { environment } from '#platform';

export interface Player {
  playVideo(): void;
  destroy(): void;
}

interface PlayerOptions {
  videoId: string;
  width: string;
  height: string;
  playerVars: Record<string, string | number>;
  events: { onReady(event: { target: Player }): void; onError(): void };
}

interface PlayerLibrary {
  /** Takes the place of the element. */
  Player: new (element: HTMLElement, options: PlayerOptions) => Player;
}

const page = globalThis as { YT?: PlayerLibrary; onYouTubeIframeAPIReady?(): void };
let loading: Promise<PlayerLibrary> | undefined;

/** Fetches the video service's script once; after a failure, again at the next call. */
export function loadPlayerLibrary(): Promise<PlayerLibrary> {
  if (page.YT?.Player) return Promise.resolve(page.YT);
  return (loading ??= new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src: `${environment.video.host}/iframe_api` });
    // Must be set before the script is added, because the script calls this global by its name
    // when it is ready.
    page.onYouTubeIframeAPIReady = () => page.YT && resolve(page.YT);
    script.addEventListener('error', () => {
      script.remove();
      loading = undefined;
      reject(new Error('The video service cannot be reached.'));
    });
    document.head.prepend(script);
  }));
}
