import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { environment } from '#platform';
import { SafePipe } from '..';

/** The video service's own player page. A deployment that names no video shows the app's title card. */
export const embedAddress = (videoId: string, parameters = '') =>
  videoId ? `${environment.video.host}/embed/${encodeURIComponent(videoId)}${parameters}` : environment.video.titleCard;

/** A player page, as wide as its place. Only web addresses are loaded. */
@Component({
  selector: 'app-video-frame',
  imports: [SafePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <iframe
      title="YouTube video player"
      loading="lazy"
      allow="accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture; fullscreen"
      [src]="address() | safe: 'resourceUrl'"
    ></iframe>
  `,
  styles: `
    :host,
    iframe {
      display: block;
      width: 100%;
      aspect-ratio: 16 / 9;
      border: 0;
      background: var(--ion-color-black);
    }
  `,
})
export class VideoFrameComponent {
  readonly address = input.required<string>();
}
