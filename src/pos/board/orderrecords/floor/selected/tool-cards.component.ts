/*
 * Gathers the table's tools in one component, each backed by an object that the parent must
 * supply. The cards' layout is in the template, and the class only narrows the QR links to those
 * of the selected table.
 */
import { Component, Input } from '@angular/core';
import { isSameTable } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Contacts } from '../../paper/contacts';
import type { CardActions } from '../../list/card-actions';
import type { TableLinks } from '../../tables/table-links';
import type { MarketplaceLink } from '../../tools/marketplace';
import type { OrderCodes } from '../../tools/order-codes';
import type { GuestTablets } from '../guest-tablets';
import * as floorIcons from '../icons';
import { LoginDateComponent } from '../login-date.component';

useIcons(floorIcons);

/** Below the selected table's dockets: its history, its QR link, its order code, its tablet and the marketplace. */
@Component({
  selector: 'app-table-tool-cards',
  imports: [UiModule, LoginDateComponent],
  templateUrl: './tool-cards.component.html',
  styleUrl: './cards.scss',
})
export class ToolCardsComponent {
  @Input({ required: true }) links!: TableLinks;
  @Input({ required: true }) codes!: OrderCodes;
  @Input({ required: true }) tablets!: GuestTablets;
  @Input({ required: true }) marketplace!: MarketplaceLink;
  @Input({ required: true }) contacts!: Contacts;
  @Input({ required: true }) actions!: CardActions;

  /**
   * Goes through the whole list on each read and returns a new array, which is empty when no link
   * belongs to the selected table. isSameTable does the comparing, as it does for orders and
   * cells.
   */
  protected get ownLinks() {
    return this.links.uniqueQRlist.filter(link => isSameTable(link.tblno, this.links.list.selectedtable));
  }
}
