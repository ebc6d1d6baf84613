import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-qr-links',
  imports: [HubParts],
  templateUrl: './qr-links.component.html',
  styleUrl: '../actions.scss',
})
export class QrLinksComponent extends HubSection {}
