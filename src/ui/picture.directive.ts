import { Directive, computed, input, linkedSignal, signal } from '@angular/core';

export const MISSING_PICTURE = '/assets/img/noimage.png';

/** `<img [appPicture]="item.imgthumb?.url" alt="">` loads when it comes into view; no picture, or a broken one, shows a stand-in. */
@Directive({
  selector: 'img[appPicture]',
  host: {
    loading: 'lazy',
    decoding: 'async',
    '[src]': 'shown()',
    '[class.missing]': 'missing()',
    '[style.opacity]': 'blank() ? 0 : null',
    '(load)': 'blank.set(false)',
    '(error)': 'blank.set(missing()); missing.set(true)',
    '(window:online)': 'missing.set(!appPicture())',
  },
})
export class PictureDirective {
  readonly appPicture = input<string | null>();
  protected readonly missing = linkedSignal({ source: this.appPicture, computation: address => !address });
  /** Not even the stand-in could be fetched, and the browser would draw its sign of a broken picture. */
  protected readonly blank = signal(false);
  protected readonly shown = computed(() => (this.missing() ? MISSING_PICTURE : this.appPicture()));
}
