import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

@Component({
  selector: 'app-table-sets',
  imports: [HubParts],
  templateUrl: './table-sets.component.html',
  styleUrl: '../actions.scss',
})
export class TableSetsComponent extends HubSection {}
