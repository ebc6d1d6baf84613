/*
 * Shows the actions of the `qrLinks` object from its parent; `display: contents` lets the parent
 * lay out its children directly.
 */
import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import type { QrLinks } from './qr-links';

@Component({
  selector: 'app-qr-links',
  imports: [HubUiModule],
  host: { style: 'display: contents' },
  templateUrl: './qr-links.component.html',
  styleUrl: '../actions.scss',
})
export class QrLinksComponent {
  @Input({ required: true }) qrLinks!: QrLinks;
}
