import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { SlidesComponent } from '#ui/slides';
import type { Slide } from './slides';

const ENTRANCES = ['shake', 'pulse', 'slide', 'wobble', 'bounce'];

/** Promoted items, one after the other. All sizes follow its width, so the preview is the slider in small. */
@Component({
  selector: 'app-promotion-slides',
  imports: [SlidesComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './promotion-slides.component.html',
  styleUrl: './promotion-slides.component.scss',
  host: { '[class.effects]': 'effects()', '(window:online)': 'missing.set([])' },
})
export class PromotionSlidesComponent {
  readonly slides = input.required<Slide[]>();
  readonly effects = input(false);

  protected readonly options = { autoplay: 6500, fade: true };
  protected readonly index = signal(0);
  /** The slide that is fading out. */
  protected readonly former = signal(-1);
  protected readonly entrance = signal(ENTRANCES[0]);
  /** Pictures that did not load: the network is away, or the menu has another by now. Each round tries them again. */
  protected readonly missing = signal<string[]>([]);
  protected readonly title = computed(() => this.slides()[this.index()]?.title);

  protected show(index: number) {
    this.former.set(this.index());
    this.index.set(index);
    if (!index) this.missing.set([]);
    this.entrance.set(ENTRANCES[Math.floor(Math.random() * ENTRANCES.length)]);
  }

  protected pictureOf({ picture }: Slide) {
    return picture && !this.missing().includes(picture) ? picture : undefined;
  }

  protected pictureFailed(picture: string) {
    this.missing.update(missing => [...missing, picture]);
  }

  /** Only these have their pictures: a TV stick has no memory for fifty, and the next must be there before its turn. */
  protected isNear(at: number) {
    const distance = Math.abs(at - this.index());
    return distance <= 1 || distance === this.slides().length - 1 || at === this.former();
  }
}
