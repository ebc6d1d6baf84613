import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { tableList } from '../layout';
import { HubSection } from '../section';

const HISTORY_WORDS: Record<string, string> = { false: 'Off', 0: 'Off', 2: 'Display', 4: 'Display with Process' };

/** The rows of "Customer Order" that concern guests at a table. */
@Component({
  selector: 'app-table-order',
  imports: [HubParts],
  templateUrl: './table-order-settings.component.html',
})
export class TableOrderSettingsComponent extends HubSection {
  protected readonly quoted = (text: string) => `"${text}"`;

  protected get historyWord() {
    return HISTORY_WORDS[String(this.page.shopoptions.POS_options.displayProcess)] ?? '-';
  }

  protected get tablesThatPayFirst() {
    return tableList(this.page.shopoptions.gridSet.filter(cell => cell.apppayRequired));
  }
}
