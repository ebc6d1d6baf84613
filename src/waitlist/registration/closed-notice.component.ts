/*
 * Shows a card with the shop's picture, if it has one, above its own closing text or, failing
 * that, a standard one.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Shop } from '#records';
import { PictureDirective } from '#ui';

/** Stands in place of the form while staff have switched the waitlist off. */
@Component({
  selector: 'app-waitlist-closed',
  imports: [PictureDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card', role: 'status' },
  template: `
    @if (shop().img?.url; as picture) {
      <img alt="" [appPicture]="picture" />
    }
    @if (shop().waitconfig?.waitClosedText; as text) {
      <p>{{ text }}</p>
    } @else {
      <p>Currently, Waitlist has been closed.<br />We look forward to welcoming you soon<i>!</i></p>
    }
  `,
  styles: `
    :host {
      display: block;
      width: min(100% - 32px, 750px);
      margin: 12vh auto var(--sv-16);
      padding: 0;
      overflow: hidden;
    }
    img {
      width: 100%;
      max-height: 40vh;
      object-fit: cover;
    }
    p {
      margin: calc(2 * var(--sv-24)) var(--sv-24);
      font-size: var(--sv-2xl);
      font-weight: 650;
      text-align: center;
      overflow-wrap: anywhere;
    }
  `,
})
export class ClosedNoticeComponent {
  /**
   * Both parts go by truthiness, so an empty waitClosedText brings the standard wording and an
   * empty picture address no image. Pass a new object for a change: one altered in place does not
   * redraw the card.
   */
  readonly shop = input.required<Shop>();
}
