import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Fades in and out by itself; the page takes it away after 3.3 s. */
@Component({
  selector: 'app-order-placed',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'status' },
  template: `
    <svg viewBox="0 0 150 150" width="150" height="150" aria-hidden="true">
      <circle cx="75" cy="75" r="75" />
      <circle class="inner" cx="75" cy="75" r="66" />
      <path d="M44 78l21 21 42-45" pathLength="1" />
    </svg>
    <p>Your order has been placed<i>!</i></p>
  `,
  styleUrl: './order-placed.component.scss',
})
export class OrderPlacedComponent {}
