import { Component } from '@angular/core';
import type { Inputs } from '#ui';

/** Sends the guests of a table's tablet to the counter to pay. */
@Component({
  selector: 'app-customeralert',
  template: `
    <img src="/assets/img/clienttablet_informcounter.jpg" alt="" />
    <p>{{ checkoutMessage || 'Please go to the counter to checkout' }}</p>
  `,
  styles: `
    :host {
      align-items: center;
      justify-content: safe center;
      gap: var(--sv-16);
      padding: 20px;
      background: var(--sv-surface);
    }

    img {
      max-width: min(300px, 100%);
    }

    p {
      padding: 15px;
      border-radius: 10px;
      font-size: 1.45rem;
      font-weight: 500;
      line-height: 1.45;
      text-align: center;
      white-space: pre-line;
      overflow-wrap: anywhere;
      color: var(--ion-color-dark-contrast);
      background: var(--ion-color-dark);
    }
  `,
})
export class CustomeralertPage {
  declare readonly opensWith: Inputs<CustomeralertPage, never, 'checkoutMessage'>;

  checkoutMessage?: string;
}
