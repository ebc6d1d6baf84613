/*
 * Shows a back and a forward button around whatever the parent places between them. The component
 * keeps no date itself: it emits back or forward, and the parent moves the day or week and passes
 * in new content. The one-item loops track the unit, so a change of unit builds new buttons with
 * the right label.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/** A day or a week between two arrows. */
@Component({
  selector: 'app-date-bar',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <!-- The kit reads a button's label only once. -->
    @for (step of [unit()]; track step) {
      <ion-button fill="clear" color="dark" [attr.aria-label]="'Previous ' + step" (click)="back.emit()">
        <ion-icon slot="icon-only" name="chevron-back" [size]="step === 'day' ? 'small' : undefined" />
      </ion-button>
    }
    <div><ng-content /></div>
    @for (step of [unit()]; track step) {
      <ion-button fill="clear" color="dark" [attr.aria-label]="'Next ' + step" [disabled]="atEnd()" (click)="forward.emit()">
        <ion-icon slot="icon-only" name="chevron-forward" [size]="step === 'day' ? 'small' : undefined" />
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: var(--sv-tap) minmax(0, 26rem) var(--sv-tap);
      align-items: center;
      justify-content: center;
      min-height: var(--sv-tap-main);
      background: var(--sv-surface);
      font-size: var(--sv-s);
      font-weight: 650;
      text-align: center;
    }
    ion-icon:not(.icon-small) {
      font-size: var(--sv-xl);
    }
    @media (width >= 768px) {
      :host {
        font-size: var(--sv-m);
      }
    }
  `,
})
export class DateBarComponent {
  /**
   * Completes the spoken labels, as in "Previous week", and gives 'day' the smaller arrows.
   */
  readonly unit = input.required<'day' | 'week'>();
  /**
   * Disables the forward button only; going back stays possible.
   */
  readonly atEnd = input(false);
  readonly back = output();
  readonly forward = output();
}
