import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { tableList } from '../layout';
import { HubSection } from '../section';
import type { TableOrders } from './table-order';

const HISTORY_WORDS: Record<string, string> = { false: 'Off', 0: 'Off', 2: 'Display', 4: 'Display with Process' };

/** The rows of "Customer Order" that concern guests at a table. */
@Component({
  selector: 'app-table-order',
  imports: [HubUiModule],
  templateUrl: './table-order-settings.component.html',
})
export class TableOrderSettingsComponent extends HubSection {
  @Input({ required: true }) tableOrders!: TableOrders;

  protected readonly quoted = (text: string) => `"${text}"`;

  protected get historyWord() {
    return HISTORY_WORDS[String(this.settings.shopoptions.POS_options.displayProcess)] ?? '-';
  }

  protected get tablesThatPayFirst() {
    return tableList(this.settings.shopoptions.gridSet.filter(cell => cell.apppayRequired));
  }
}
