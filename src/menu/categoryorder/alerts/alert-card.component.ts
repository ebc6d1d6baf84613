import { Component, Input, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Categories } from '../categories';
import type { CategoryEntry } from '../entries';
import type { Pictures } from '../pictures';

/** The pop-up that customers see before an item of the category opens. */
@Component({
  selector: 'app-alert-card',
  imports: [UiModule],
  templateUrl: './alert-card.component.html',
  styleUrl: './alert-card.component.scss',
})
export class AlertCardComponent {
  @Input({ required: true }) categories!: Categories;
  @Input({ required: true }) pictures!: Pictures;
  readonly entry = input.required<CategoryEntry>();
}
