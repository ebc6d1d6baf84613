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
  host: { '[class.effects]': 'effects()' },
})
export class PromotionSlidesComponent {
  readonly slides = input.required<Slide[]>();
  readonly effects = input(false);

  protected readonly options = { autoplay: 6500, fade: true };
  protected readonly index = signal(0);
  /** The slide that is fading out. */
  protected readonly former = signal(-1);
  protected readonly entrance = signal(ENTRANCES[0]);
  protected readonly title = computed(() => this.slides()[this.index()]?.title);

  protected show(index: number) {
    this.former.set(this.index());
    this.index.set(index);
    this.entrance.set(ENTRANCES[Math.floor(Math.random() * ENTRANCES.length)]);
  }

  /** Only these have their pictures: a TV stick has no memory for fifty, and the next must be there before its turn. */
  protected isNear(at: number) {
    const distance = Math.abs(at - this.index());
    return distance <= 1 || distance === this.slides().length - 1 || at === this.former();
  }
}
