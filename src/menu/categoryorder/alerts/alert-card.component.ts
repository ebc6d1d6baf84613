import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CategoryorderComponent } from '../categoryorder.component';
import type { CategoryEntry } from '../entries';

/** The pop-up that customers see before an item of the category opens. */
@Component({
  selector: 'app-alert-card',
  imports: [UiModule],
  templateUrl: './alert-card.component.html',
  styleUrl: './alert-card.component.scss',
})
export class AlertCardComponent {
  readonly manager = input.required<CategoryorderComponent>();
  readonly entry = input.required<CategoryEntry>();
}
