/*
 * Draws one badge and QR code for each link it is handed, in a grid with as many columns as the
 * width allows. It keeps no state of its own, and a changed list is matched to the drawn figures
 * by link key.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { QrCodeComponent } from '#ui/qr-code';
import type { QrLinks } from './qr-links';

/** The codes that were last saved as images. */
@Component({
  selector: 'app-qr-strip',
  imports: [IonBadge, QrCodeComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (link of links(); track link.key) {
      <figure [id]="'qrwrap' + $index">
        <ion-badge color="dark">{{ link.tblno }}</ion-badge>
        <app-qr-code [text]="link.url" />
      </figure>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(160px, 1fr));
      gap: var(--sv-12);
      padding: 0 var(--sv-16) var(--sv-16);
    }

    figure {
      display: grid;
      justify-items: center;
      gap: var(--sv-12);
      margin: 0;
      padding: var(--sv-16);
      border-radius: var(--sv-r);
      background: var(--sv-surface);
    }
  `,
})
export class QrStripComponent {
  /**
   * Figure ids follow the position in this list, so the first link sits in qrwrap0 and a
   * reordering moves the ids.
   */
  readonly links = input.required<QrLinks['qrlist']>();
}
