import { Component, input } from '@angular/core';
import { hoursText } from '#records';
import { UiModule } from '#ui/controls';
import type { AddshopPage } from './addshop.page';
import { CLOSED } from './hours';

@Component({
  selector: 'app-opening-hours',
  imports: [UiModule],
  templateUrl: './opening-hours.component.html',
  styleUrl: './opening-hours.component.scss',
})
export class OpeningHoursComponent {
  readonly page = input.required<AddshopPage>();
  protected readonly closed = CLOSED;
  protected readonly hoursText = hoursText;
}
