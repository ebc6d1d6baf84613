/*
 * Shows the fingerprint icon that staff tap to reach the hidden options. It counts nothing itself:
 * `taps` comes in from outside, and once it reaches `ESCAPE_TAPS` the host class raises the
 * opacity from 0 to 1. Until then the icon is transparent, yet still takes up its place and
 * receives taps.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { fingerPrint } from 'ionicons/icons';
import { useIcons } from '#ui';
import { ESCAPE_TAPS } from './attract/cover';

useIcons({ fingerPrint });

/** Staff know where it is. It shows itself only once it has been tapped often enough. */
@Component({
  selector: 'app-escape-button',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.forceShow]': 'taps() >= needed', 'aria-hidden': 'true' },
  template: '<ion-icon name="finger-print" />',
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: var(--sv-tap-main);
      height: 44px;
      font-size: var(--sv-xl);
      opacity: 0;
      touch-action: manipulation;
    }

    :host(.forceShow) {
      opacity: 1;
    }
  `,
})
export class EscapeButtonComponent {
  readonly taps = input.required<number>();
  protected readonly needed = ESCAPE_TAPS;
}
