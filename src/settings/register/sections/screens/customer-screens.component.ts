import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

/** The screens that face customers. Its content is the customer tablet's row. */
@Component({
  selector: 'app-customer-screens',
  imports: [HubParts],
  templateUrl: './customer-screens.component.html',
  styleUrl: './customer-screens.component.scss',
})
export class CustomerScreensComponent extends HubSection {}
