import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/** Switches the payments of one kind on and off. */
@Component({
  selector: 'app-pay-type-chip',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-chip
      role="checkbox"
      tabindex="0"
      [attr.aria-checked]="isActive()"
      [color]="color()"
      [outline]="!isActive()"
      (click)="toggled.emit()"
      (keydown.space)="toggled.emit()"
    >
      @if (isActive()) {
        <ion-icon name="checkmark" aria-hidden="true" />
      }
      <ng-content />
    </ion-chip>
  `,
})
export class PayTypeChipComponent {
  readonly color = input.required<string>();
  readonly isActive = input.required<boolean>();
  readonly toggled = output();
}
