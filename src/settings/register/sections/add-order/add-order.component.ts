import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { MOST_TAGS } from './order-entry';

/** How staff enter orders. */
@Component({
  selector: 'app-add-order',
  imports: [HubParts],
  templateUrl: './add-order.component.html',
  styleUrl: './add-order.component.scss',
})
export class AddOrderComponent extends HubSection {
  protected readonly mostTags = MOST_TAGS;

  /** "1, Bar(2), 3" */
  protected tablesWithShortNumbers() {
    return this.page.shopoptions.gridSet
      .filter(cell => cell.autoshortno)
      .map(({ name, tblno }) => (name && String(name) !== String(tblno) ? `${name}(${tblno})` : tblno))
      .join(', ');
  }
}
