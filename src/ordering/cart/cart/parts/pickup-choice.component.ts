import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Wishes } from '../wishes';

/** As soon as possible, or at a time that the customer picks. */
@Component({
  selector: 'app-pickup-choice',
  imports: [UiModule],
  templateUrl: './pickup-choice.component.html',
  styleUrl: './pickup-choice.component.scss',
})
export class PickupChoiceComponent {
  @Input({ required: true }) wishes!: Wishes;
}
