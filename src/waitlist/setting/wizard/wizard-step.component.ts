/*
 * Draws a collapsible section whose state belongs to the parent. A press on the head only emits
 * `opened`; the body appears once the parent answers by setting `open`. Projected content is
 * created by the parent even while the section is closed, so closing hides it without resetting
 * it.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/** One section of the wizard. What is marked `summary` stands in its head while it is closed. */
@Component({
  selector: 'app-wizard-step',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card' },
  template: `
    <button [attr.aria-expanded]="open()" (click)="opened.emit()">
      <b>{{ heading() }}</b>
      @if (!open()) {
        <ng-content select="[summary]" />
      }
      <ion-icon aria-hidden="true" [name]="open() ? 'chevron-up' : 'chevron-down'" />
    </button>
    @if (open()) {
      <div><ng-content /></div>
    }
  `,
  styles: `
    :host {
      padding-block: 0;
    }
    button {
      display: flex;
      align-items: center;
      gap: var(--sv-12);
      width: 100%;
      min-height: var(--sv-tap-main);
      font: inherit;
      text-align: start;
    }
    b {
      flex: 1;
      font-size: var(--sv-l);
    }
    div {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--sv-12);
      padding-bottom: var(--sv-16);
    }
  `,
})
export class WizardStepComponent {
  readonly heading = input.required<string>();
  readonly open = input.required<boolean>();
  /**
   * Emitted on a press in either state, so the parent also hears of presses on a section that is
   * already open.
   */
  readonly opened = output();
}
