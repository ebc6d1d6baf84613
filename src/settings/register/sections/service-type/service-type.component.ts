import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-service-type',
  imports: [HubParts],
  templateUrl: './service-type.component.html',
})
export class ServiceTypeComponent extends HubSection {}
