/*
 * Draws one gift card as a tile whose colour, dates, holder and status marks are computed from the
 * card input. It changes nothing itself: taps go out as events, and the parent acts on them.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { ellipsisHorizontal, stopCircle } from 'ionicons/icons';
import { isExpired, validityTexts } from '#records/giftcards';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { type ListedCard, styleIndex } from './listing';

useIcons({ ellipsisHorizontal, stopCircle });

/**
 * Indexed by styleIndex; a card without an index takes the first colour, and a card that is not
 * activated is 'medium' whatever its index.
 */
const tierColors = ['light', 'tertiary', 'success', 'warning', 'dark'];

@Component({
  selector: 'app-card-face',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': '"ion-color-" + color()' },
  templateUrl: './card-face.component.html',
  styleUrl: './card-face.component.scss',
})
export class CardFaceComponent {
  readonly card = input.required<ListedCard>();
  readonly hasMenu = input(false);
  readonly opened = output();
  readonly statusTapped = output();
  readonly historyTapped = output();
  readonly menuTapped = output<Event>();

  protected readonly color = computed(() => (this.card().isActivated ? tierColors[styleIndex(this.card()) ?? 0] : 'medium'));
  protected readonly dates = computed(() => validityTexts(this.card().activatedAt));

  /**
   * join turns a missing part into an empty text, so a card with only a phone number does not show
   * 'undefined'.
   */
  protected readonly holder = computed(() => {
    const { isAppPurchase, recipient, name, phoneNumber } = this.card();
    return (isAppPurchase ? [recipient?.recipientName, recipient?.recipientEmailAddress] : [name, phoneNumber]).join(' ');
  });

  /**
   * The marks are not exclusive. An activated card with '0.00' left gets stop, and cross as well
   * once it has expired. A card that was activated once and then turned off gets cross, while one
   * without an activation date is unissued.
   */
  protected readonly marks = computed(() => {
    const { isActivated, activatedAt, amount } = this.card();
    const expired = isExpired(activatedAt, new Date());
    return {
      check: isActivated && Number(amount) > 0 && !expired,
      stop: isActivated && Number(amount) === 0,
      cross: expired || (!isActivated && !!activatedAt),
      unissued: !isActivated && !activatedAt,
    };
  });
}
