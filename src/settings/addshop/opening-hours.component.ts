import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { hoursText } from '#records';
import { UiModule } from '#ui/controls';
import { CLOSED } from './hours';
import type { HoursEditing } from './hours-editing';

@Component({
  selector: 'app-opening-hours',
  imports: [UiModule],
  templateUrl: './opening-hours.component.html',
  styleUrl: './opening-hours.component.scss',
})
export class OpeningHoursComponent {
  protected readonly gv = inject(GlobalVarService);

  @Input({ required: true }) hours!: HoursEditing;
  protected readonly closed = CLOSED;
  protected readonly hoursText = hoursText;
}
