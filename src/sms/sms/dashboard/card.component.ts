import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { viewDate } from '../../shop-time';
import type { DashboardCard } from './cards';

const heads = {
  saved: { icon: 'bookmark', word: 'Saved' },
  reserved: { icon: 'alarm-outline', word: 'Scheduled' },
  confirmed: { icon: 'checkmark-circle', word: 'Sent' },
};

@Component({
  selector: 'app-sms-card',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './card.component.html',
  styleUrl: './card.component.scss',
})
export class CardComponent {
  readonly card = input.required<DashboardCard>();
  readonly timeZone = input.required<string>();
  /** The whole card was tapped, or the button at its foot. */
  readonly used = output();
  readonly removed = output();

  protected readonly head = computed(() => {
    const card = this.card();
    if (card.type !== 'general') return undefined;
    return { ...heads[card.state], time: viewDate(card.state === 'reserved' ? card.reservedDate : card.lastModifiedDate, this.timeZone()) };
  });
}
