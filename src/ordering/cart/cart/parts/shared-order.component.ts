import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { OrderLine } from '#records';
import type { Sharing } from '../sharing';
import type { Visit } from '../visit';
import { OrderLinesComponent } from './order-lines.component';

/** The lines of all guests at a table, while they wait for each other. */
@Component({
  selector: 'app-shared-order',
  imports: [UiModule, OrderLinesComponent],
  templateUrl: './shared-order.component.html',
  styleUrl: './shared-order.component.scss',
})
export class SharedOrderComponent {
  @Input({ required: true }) visit!: Visit;
  @Input({ required: true }) sharing!: Sharing;
  @Input({ required: true }) lines!: readonly OrderLine[];
}
