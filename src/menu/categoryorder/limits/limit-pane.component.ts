import { afterRenderEffect, Component, type ElementRef, Input, input, viewChildren } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { UiModule } from '#ui/controls';
import { type LimitRow, type RowKind, rowKinds } from './limit-rows';
import type { TimeLimits } from './time-limits';

const EXAMPLES = ['example) Lunch Only', 'example) Dinner Only', 'Staff Only'];

/** The shop's time limits, or the happy hours that older shops still hold. */
@Component({
  selector: 'app-limit-pane',
  imports: [UiModule, IonItemOption, IonItemOptions, IonItemSliding],
  templateUrl: './limit-pane.component.html',
  styleUrl: './limit-pane.component.scss',
})
export class LimitPaneComponent {
  @Input({ required: true }) timeLimits!: TimeLimits;
  readonly kind = input.required<RowKind>();
  private readonly nameFields = viewChildren<ElementRef<HTMLInputElement>>('nameField');

  constructor() {
    afterRenderEffect(() => {
      if (this.isLimit) this.nameFields().at(-1)?.nativeElement.focus();
    });
  }

  get isLimit() {
    return this.kind() === 'limit';
  }

  get rows() {
    return this.isLimit ? this.timeLimits.limits : this.timeLimits.happyHours;
  }

  get bounds() {
    return rowKinds[this.kind()];
  }

  /** Anywhere but on the buttons for days, time and rate. */
  cardTapped(row: LimitRow, { target }: Event) {
    if ((target as Element).closest('ion-button')) return;
    if (this.isLimit) this.timeLimits.limiteditname(row);
    else this.timeLimits.happyhoureditname(row);
  }

  placeholder(index: number) {
    return this.isLimit ? (EXAMPLES[index] ?? 'Limit title') : 'Happy Hour';
  }
}
