import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-useful',
  imports: [HubParts],
  templateUrl: './useful.component.html',
})
export class UsefulComponent extends HubSection {}
