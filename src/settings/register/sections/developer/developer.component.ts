import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

/** What the platform's developers set up for a shop. Its content is the cards for tables and their links. */
@Component({
  selector: 'app-developer',
  imports: [HubParts],
  templateUrl: './developer.component.html',
  styleUrl: './developer.component.scss',
})
export class DeveloperComponent extends HubSection {}
