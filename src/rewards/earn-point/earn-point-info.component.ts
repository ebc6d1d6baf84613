/*
 * Shows the shop's name and the points that a payment will bring, next to a fixed help text. The
 * points are derived from the inputs alone, so nothing here has to be refreshed by hand.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { sparkles } from 'ionicons/icons';
import { pointsEarned, type Shop, type ShopGroup } from '#records';
import { useIcons } from '#ui';

// The shorthand key is the name that the template's ion-icon asks for, so the two have to change
// together.
useIcons({ sparkles });

/**
 * The 100 points, the $1 and the 2 years are plain text and do not follow shopGroupData.
 */
@Component({
  selector: 'app-earn-point-info',
  imports: [IonIcon],
  template: `
    <h2>{{ shopData().name }}</h2>
    <div class="points">
      <span><ion-icon name="sparkles" color="pointorange" aria-hidden="true" /> Earning Points</span>
      <strong class="sv-money">{{ points() }}</strong>
    </div>
    <div class="sv-help">
      <b>Point Info</b><br />Usable from 100 points ($1) onwards.<br />Points are valid for 2 years from the date of earning.
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--sv-8);
      padding: calc(var(--sv-16) + var(--ion-safe-area-top, 0px)) var(--sv-24) var(--sv-16);
      background: var(--sv-ground);
    }
    h2 {
      padding-bottom: var(--sv-12);
      border-bottom: 1px solid var(--sv-line);
      font-size: var(--sv-xl);
      font-weight: 750;
      overflow-wrap: anywhere;
    }
    .points {
      display: flex;
      flex: 1;
      align-items: center;
      justify-content: space-between;
      font-size: var(--sv-l);
      font-weight: 650;
    }
    strong {
      font-size: clamp(2rem, 7vw, 9rem);
      font-weight: 750;
      line-height: 1;
      color: var(--ion-color-pointorange);
    }
    @media (min-width: 768px) {
      .points {
        flex-direction: column;
        justify-content: center;
        gap: var(--sv-8);
      }
    }
  `,
  host: { class: 'sv-dark' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EarnPointInfoComponent {
  /**
   * May be text as well as a number, because an earning holds its total in either form.
   */
  readonly totalPaid = input.required<number | string>();
  readonly shopGroupData = input.required<ShopGroup>();
  readonly shopData = input.required<Shop>();
  /**
   * Computed again when the total or the group changes.
   */
  protected readonly points = computed(() => pointsEarned(this.totalPaid(), this.shopGroupData()));
}
