/*
 * Opens the docket history dialog for what is chosen on the board. The list gives the table, the
 * day gives the time range and the shop filter, and the shop gives its settings. Values are read
 * at the moment of opening, and nothing is stored here.
 */
import { inject } from '@angular/core';
import { dockethistoryModal } from '#pos/entry';
import { Dialogs } from '#ui';
import type { BoardDay } from '../feed/board-day';
import type { BoardShop } from '../feed/board-shop';
import type { CardActions } from '../list/card-actions';
import type { ListChoice } from '../list/list-choice';
import type { BoardScreen } from '../board-screen';

/** The day's dockets of a table, an order type or the whole shop, also those that have left the board. */
export class DocketHistory {
  private readonly dialogs = inject(Dialogs);

  constructor(
    private readonly screen: BoardScreen,
    private readonly shop: BoardShop,
    private readonly list: ListChoice,
    readonly day: BoardDay,
    private readonly actions: CardActions,
  ) {}

  /**
   * A shop chosen in the filter goes before the board's own. An empty filter counts as none,
   * because `||` is used.
   */
  openDocketHistory() {
    const { market, shopdata, printStatus, shopkey } = this.shop;
    return this.dialogs.open(this.screen.heldInView, dockethistoryModal, {
      parent: this.actions,
      selectedtable: this.list.selectedtable,
      selectedtableName: this.list.selectedtableName,
      market,
      shopdata,
      printStatus,
      shopkey: this.day.shoptofilter || shopkey,
      start: this.day.finalStart,
      end: this.day.finalEnd,
    });
  }
}
