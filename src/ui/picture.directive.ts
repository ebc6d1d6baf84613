import { Directive, computed, input, linkedSignal, signal } from '@angular/core';
import { storedPicture } from '#platform/files';

export const MISSING_PICTURE = '/assets/img/noimage.png';

/**
 * `<img [appPicture]="item.imgthumb?.url" alt="">` loads when it comes into view; no picture, or a broken one, shows a stand-in. So does one
 * that was not stored here: guests and other shops can write any address.
 */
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
    '(window:online)': 'missing.set(!stored())',
  },
})
export class PictureDirective {
  readonly appPicture = input<string | null>();
  protected readonly stored = computed(() => storedPicture(this.appPicture()));
  protected readonly missing = linkedSignal({ source: this.stored, computation: address => !address });
  /** Not even the stand-in could be fetched, and the browser would draw its sign of a broken picture. */
  protected readonly blank = signal(false);
  protected readonly shown = computed(() => (this.missing() ? MISSING_PICTURE : this.stored()));
}
