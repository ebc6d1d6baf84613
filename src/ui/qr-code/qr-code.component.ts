import { ChangeDetectionStrategy, Component, input, resource } from '@angular/core';
import { qrPicture } from './qr-picture';

/** `<app-qr-code [text]="address" />` is a square as wide as its place. Leave white around it. */
@Component({
  selector: 'app-qr-code',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (picture.hasValue()) {
      <img alt="QR code" [src]="picture.value()" />
    }
  `,
  styles: `
    :host,
    img {
      display: block;
      width: 100%;
      aspect-ratio: 1;
    }
  `,
})
export class QrCodeComponent {
  readonly text = input.required<string>();
  protected readonly picture = resource({ params: this.text, loader: ({ params }) => qrPicture(params) });
}
