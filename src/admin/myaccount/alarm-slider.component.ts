/*
 * Shows the alarm seconds on a range whose scale depends on the value itself. The component keeps
 * no value of its own: a move goes out through the output, and the knob's place and the lit label
 * follow once the parent passes the new seconds back in.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { IonRange } from '@ionic/angular/ion-range';

const FINE = { max: 15, step: 1, marks: [0, 5, 10, 15] };
const COARSE = { max: 60, step: 5, marks: [0, 15, 30, 45, 60] };

/** Single seconds below 15, and steps of five from there on. */
@Component({
  selector: 'app-alarm-slider',
  imports: [IonRange],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-range
      color="danger"
      aria-label="Alarm Stop Seconds"
      [snaps]="true"
      [max]="scale().max"
      [step]="scale().step"
      [value]="seconds()"
      (ionKnobMoveStart)="heldScale.set(scale())"
      (ionKnobMoveEnd)="heldScale.set(undefined)"
      (ionInput)="moved.emit(+$event.detail.value)"
    />
    <div class="sv-help" aria-hidden="true">
      @for (mark of scale().marks; track mark) {
        <span [class.on]="mark === seconds()">{{ mark ? mark + 's' : 'OFF' }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
      flex: 1;
      /* Half of the outer labels stands beside the bar. */
      padding: 0 1.25rem var(--sv-12);
    }
    ion-range {
      padding-inline: 0;
    }
    div {
      display: flex;
      justify-content: space-between;
    }
    span {
      display: flex;
      justify-content: center;
      width: 0;
    }
    .on {
      font-weight: 750;
      color: var(--ion-color-danger);
    }
  `,
})
export class AlarmSliderComponent {
  readonly seconds = input.required<number>();
  readonly moved = output<number>();
  /** A scale that changed under the finger would throw the value to its other end. */
  readonly heldScale = signal<typeof FINE | undefined>(undefined);
  /**
   * The held scale wins while the knob is moving. Dragging from 12 to 15 stays on FINE, with the
   * knob at its right end; on release 15 is no longer below 15, so COARSE applies and the knob
   * stands a quarter along.
   */
  readonly scale = computed(() => this.heldScale() ?? (this.seconds() < FINE.max ? FINE : COARSE));
}
