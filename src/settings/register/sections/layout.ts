import { inject, Injectable } from '@angular/core';
import type { Doc } from '#platform';
import { bookingsAhead, type CellsChange, lostTablesQuestion, StoredLayout } from '#pos/entry/layout';
import { ordersOfDay } from '#pos/orders';
import { businessDay, isSameTable, type TableCell } from '#records';
import { type GridLimits, isPseudoCell, type TableSet } from '#records/layout';
import { tellFailure } from '#ui';
import { HubPart } from '../hub-part';

const NOT_CHANGED = 'The tables were not changed.';

/** "3 / 8: Booth" */
export const tableList = (cells: readonly TableCell[]) =>
  cells
    .filter(cell => !isPseudoCell(cell))
    .map(({ tblno, name }) => (name && !isSameTable(name, tblno) ? `${tblno}: ${name}` : tblno))
    .join(' / ');

/** The list of cells while it has edits that are not saved. */
export interface LayoutDraft {
  /** The layout as it was stored at the first edit. */
  read: TableCell[];
  cells: TableCell[];
}

/** The shop's tables: as they are edited here, and as they are stored. */
@Injectable()
export class Layout extends HubPart {
  private readonly storedLayout = inject(StoredLayout);
  layoutDraft?: LayoutDraft;
  /** The saved sets that are known in this visit. */
  gridSetList: Doc<TableSet>[] = [];

  /** The layout with the edits that are not saved yet. */
  get workingLayout() {
    return this.layoutDraft?.cells ?? this.settings.shopoptions.gridSet;
  }

  /** Changes the layout as it is stored now, and answers with its cells. A failure is told, and answers nothing. */
  async changeLayout(change: CellsChange, limits?: GridLimits) {
    try {
      return await this.storedLayout.change(this.settings.shopkey, change, limits);
    } catch (error) {
      tellFailure(this.questions.messages, NOT_CHANGED, error);
      return undefined;
    }
  }

  /** Whether these cells may replace the layout. The hub does not show who is seated, so it looks, and asks if somebody would lose their table. */
  async mayBecome(cells: readonly TableCell[]) {
    const { shopkey, shopoptions: shop } = this.settings;
    try {
      const ongoing = ordersOfDay({ shopkey, day: businessDay(new Date(), shop.resettime), ongoingOnly: true });
      const reading = Promise.all([this.db.list(ongoing, { serverOnly: true }), bookingsAhead(this.db, shopkey, shop)]);
      const [orders, bookings] = await this.questions.heldInView.latest('orders', reading);
      const question = lostTablesQuestion(
        shop.gridSet,
        cells,
        orders.map(({ data }) => data),
        bookings,
      );
      return !question || (await this.questions.ask(messages => messages.confirm(question)));
    } catch (error) {
      tellFailure(this.questions.messages, NOT_CHANGED, error);
      return false;
    }
  }
}
