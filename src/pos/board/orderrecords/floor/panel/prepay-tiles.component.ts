import { Component, input } from '@angular/core';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import * as floorIcons from '../icons';
import { LoginDateComponent } from '../login-date.component';

useIcons(floorIcons);

/** Where a prepay shop's orders begin. */
@Component({
  selector: 'app-prepay-tiles',
  imports: [UiModule, LoginDateComponent],
  templateUrl: './prepay-tiles.component.html',
  styleUrl: './prepay-tiles.component.scss',
})
export class PrepayTilesComponent {
  readonly board = input.required<Board>();

  protected readonly tiles = [
    { type: 'pickup', word: 'Takeaway', icon: 'bag-handle' },
    { type: 'dinein', word: 'Dine in', icon: 'restaurant' },
  ] as const;
}
