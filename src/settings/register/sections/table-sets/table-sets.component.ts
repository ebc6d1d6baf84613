import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { Layout } from '../layout';
import type { TableSets } from './table-sets';

@Component({
  selector: 'app-table-sets',
  imports: [HubUiModule],
  templateUrl: './table-sets.component.html',
  styleUrl: '../actions.scss',
})
export class TableSetsComponent extends HubSection {
  @Input({ required: true }) layout!: Layout;
  @Input({ required: true }) tableSets!: TableSets;
}
