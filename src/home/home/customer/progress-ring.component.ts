import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Four quarter circles, filled clockwise from the top, round whatever is put inside. */
@Component({
  selector: 'app-progress-ring',
  template: `
    <svg viewBox="0 0 48 48" role="img" [attr.aria-label]="quarters() + ' of 4'">
      @for (quarter of [0, 1, 2, 3]; track quarter) {
        @let filled = quarter < quarters();
        <path
          d="M28 3.4A21 21 0 0 1 44.6 20"
          [attr.transform]="'rotate(' + quarter * 90 + ' 24 24)'"
          [class.filled]="filled"
          [class.blinking]="filled && blinks()"
        />
      }
    </svg>
    <ng-content />
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      flex: none;
      place-items: center;
      width: 3.25rem;
      height: 3.25rem;
      font-size: var(--sv-xl);
    }
    svg {
      position: absolute;
      inset: 0;
      fill: none;
      stroke: var(--sv-surface);
      stroke-width: 4.5;
      stroke-linecap: round;
    }
    .filled {
      stroke: var(--sv-text);
      animation-duration: 500ms;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProgressRingComponent {
  readonly quarters = input.required<number>();
  readonly blinks = input(false);
}
