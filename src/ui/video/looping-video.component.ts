import { ChangeDetectionStrategy, Component, effect, ElementRef, inject, input, NgZone, signal } from '@angular/core';
import { Held } from '#platform';
import { loadPlayerLibrary } from './player-library';

const RETRY_MS = 5 * 60_000;
const SILENT_LOOP = { autoplay: 1, controls: 0, loop: 1, mute: 1, showinfo: 0, modestbranding: 1, rel: 0 };

/**
 * Plays one video over and over, muted and without controls, and fills its place. Until it plays it is invisible, so what lies
 * beneath shows; `isPlaying` tells a screen that would rather give the room to something else.
 */
@Component({
  selector: 'app-looping-video',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[style.visibility]': 'isPlaying() ? null : "hidden"' },
  template: '',
  styles: `
    :host {
      display: grid;
      /* A touch would stop the video, or lead a guest off a locked screen to the service's pages. */
      pointer-events: none;
      background: var(--ion-color-black);
    }
  `,
})
export class LoopingVideoComponent {
  readonly videoId = input.required<string>();
  readonly isPlaying = signal(false);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly held = new Held();

  constructor() {
    effect(onCleanup => {
      const videoId = this.videoId();
      this.zone.runOutsideAngular(() => void this.play(videoId));
      onCleanup(() => this.stop());
    });
  }

  private async play(videoId: string) {
    const tryLater = () => {
      this.stop();
      this.held.after('retry', RETRY_MS, () => void this.play(videoId));
    };
    const library = await this.held.latest('library', loadPlayerLibrary()).catch(tryLater);
    if (!library) return;
    const player = new library.Player(this.host.appendChild(Object.assign(document.createElement('div'), { id: 'player' })), {
      videoId,
      width: '100%',
      height: '100%',
      // Only a playlist repeats.
      playerVars: { ...SILENT_LOOP, playlist: videoId },
      events: {
        onReady: ({ target }) => {
          target.playVideo();
          this.isPlaying.set(true);
        },
        onError: tryLater,
      },
    });
    this.held.open('player', () => () => player.destroy());
  }

  private stop() {
    this.held.releaseAll();
    this.host.replaceChildren();
    this.isPlaying.set(false);
  }
}
