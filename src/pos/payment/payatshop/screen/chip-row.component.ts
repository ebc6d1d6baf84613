import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { PayatshopPage } from '../payatshop.page';
import { RefundablePipe } from './pipes';

/** What is seldom needed, at the foot of the page. */
@Component({
  selector: 'app-chip-row',
  imports: [UiModule, RefundablePipe],
  templateUrl: './chip-row.component.html',
  styleUrl: './chip-row.component.scss',
})
export class ChipRowComponent {
  readonly page = input.required<PayatshopPage>();
}
