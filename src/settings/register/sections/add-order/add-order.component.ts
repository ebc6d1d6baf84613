import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { CommonOptions } from './common-options';
import { MOST_TAGS, type OrderEntry } from './order-entry';

/** How staff enter orders. */
@Component({
  selector: 'app-add-order',
  imports: [HubUiModule],
  templateUrl: './add-order.component.html',
  styleUrl: './add-order.component.scss',
})
export class AddOrderComponent extends HubSection {
  @Input({ required: true }) orderEntry!: OrderEntry;
  @Input({ required: true }) commonOptions!: CommonOptions;

  protected readonly mostTags = MOST_TAGS;

  /** "1, Bar(2), 3" */
  protected tablesWithShortNumbers() {
    return this.settings.shopoptions.gridSet
      .filter(cell => cell.autoshortno)
      .map(({ name, tblno }) => (name && String(name) !== String(tblno) ? `${name}(${tblno})` : tblno))
      .join(', ');
  }
}
