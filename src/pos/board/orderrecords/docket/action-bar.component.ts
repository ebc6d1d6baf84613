import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { LiveTextDirective } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { countdown } from '../moves/countdown';
import { CardPart } from './card-part';
import { actionsOf } from './card-rules';

/** Px that a finger travels to slide the bar all the way. */
const FULL_SLIDE = 120;

/** The buttons that move an order on. Its rarer ones are revealed by the slide button, or by a swipe. */
@Component({
  selector: 'app-action-bar',
  imports: [UiModule, LiveTextDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './action-bar.component.html',
  styleUrl: './action-bar.component.scss',
})
export class ActionBarComponent extends CardPart {
  protected readonly offers = computed(() => actionsOf(this.docket(), this.setting()));
  protected readonly slides = computed(() => this.offers().slides && (this.offers().complete || this.offers().cancel));
  protected readonly cookTimes = [10, 15, 20, 'asrequest', 30, 40] as const;
  protected readonly countdown = (now: Date) => countdown(this.docket(), now);
  private touchedAt?: Touch;

  protected touch({ changedTouches }: TouchEvent) {
    this.touchedAt = changedTouches[0];
  }

  protected lift({ changedTouches: [end] }: TouchEvent) {
    if (!this.touchedAt || !this.slides()) return;
    const across = Math.abs(end.clientX - this.touchedAt.clientX);
    if (across < Math.max(FULL_SLIDE / 2, Math.abs(end.clientY - this.touchedAt.clientY))) return;
    this.ask('ionitemSlideDrag', this.docket().isOpened ? 0 : across / FULL_SLIDE);
  }
}
