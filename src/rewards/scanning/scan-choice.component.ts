/*
 * Draws two buttons for one subject and reports the choice through two events, scan and typeIn,
 * without reading a code itself. The parent supplies the subject and acts on the events. The Scan
 * button is disabled when BarcodeScanService reports no camera, so typing remains as the way in.
 */
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { barcodeOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { BarcodeScanService } from './barcode-scan.service';

// Runs when the module loads, so the icon is registered before the template asks for it by name.
useIcons({ barcodeOutline });

/** The two ways to read a code: the camera, where there is one, and the keyboard. */
@Component({
  selector: 'app-scan-choice',
  imports: [UiModule],
  template: `
    <button class="sv-card" [disabled]="!hasCamera" (click)="scan.emit()">
      <ion-icon name="barcode-outline" aria-hidden="true" /><span>{{ subject() }}</span> <b>Scan</b>
    </button>
    <button class="sv-card" (click)="typeIn.emit()">
      <i aria-hidden="true">123</i><span>{{ subject() }}</span> <b>Type In</b>
    </button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--sv-12);
    }
    button {
      display: grid;
      grid-template-rows: 3.5rem;
      place-items: center;
      margin: 0;
      padding: var(--sv-24) var(--sv-8);
      border: 1.5px solid var(--sv-line);
      font: inherit;
      font-size: var(--sv-l);
    }
    button:disabled {
      opacity: 0.45;
    }
    ion-icon {
      font-size: var(--sv-3xl);
    }
    i {
      padding: 0 var(--sv-8);
      border: 2px solid;
      border-radius: var(--sv-r-s);
      font-size: var(--sv-xl);
      font-style: normal;
      font-weight: 750;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ScanChoiceComponent {
  readonly subject = input.required<string>();
  readonly scan = output();
  readonly typeIn = output();

  /**
   * Read once when the component is created and kept as a plain value, which suits the OnPush
   * strategy.
   */
  protected readonly hasCamera = inject(BarcodeScanService).hasCamera;
}
