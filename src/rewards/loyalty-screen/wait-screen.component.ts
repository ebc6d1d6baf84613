/*
 * Fills the customer's screen between earnings with the shop's logo and name, a large heading and
 * a hint to ask the staff. Everything that varies comes from the one shop it is given.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Shop } from '#records';
import { PictureDirective } from '#ui';

/**
 * Without a logo, both the picture and the "Waiting for signal..." line are left out. The heading
 * grows with the width between 3rem and 9rem: 1000 pixels make it 70 pixels high, at a root size
 * of 16.
 */
@Component({
  selector: 'app-wait-screen',
  imports: [PictureDirective],
  template: `
    @let logo = shopData().img?.url;
    <header>
      @if (logo) {
        <img alt="" [appPicture]="logo" />
      }
      <strong>{{ shopData().name }}</strong>
    </header>
    <div>
      <h1>Servora Rewards</h1>
      @if (logo) {
        <i>Waiting for signal...</i>
      }
    </div>
    <p>Please feel free to ask the staff about our reward system.</p>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      justify-content: space-between;
      height: 100%;
      padding: var(--sv-24);
      font-size: var(--sv-xl);
      text-align: center;
      background: var(--sv-ground);
    }
    header {
      display: flex;
      align-items: center;
      gap: var(--sv-12);
      text-align: start;
    }
    img {
      width: 60px;
      height: 60px;
      border-radius: var(--sv-r);
      object-fit: cover;
    }
    p {
      /* Beside the staff's button. */
      padding: 0 var(--sv-tap);
    }
    h1 {
      margin: 0 0 var(--sv-12);
      font-size: clamp(3rem, 7vw, 9rem);
      font-weight: 750;
      color: var(--ion-color-pointorange);
    }
    i {
      color: var(--sv-text-2);
    }
  `,
  host: { class: 'sv-dark' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WaitScreenComponent {
  /**
   * Required, so the parent draws this screen only once it has a shop.
   */
  readonly shopData = input.required<Shop>();
}
