import { inject } from '@angular/core';
import { customoptionModal } from '#menu';
import { detailModal } from '#ordering/cart';
import { type Docket, type OrderChange, OrderLines } from '#pos/orders';
import { OrderState, roundToCent } from '#records';
import { editing, LineChangeRefused, reworking, withLineIds } from '#records/line-changes';
import { addOnEdit, splitLinesOf, withOptionEdit } from '#records/lines';
import { linesTotal } from '#records/sale';
import { tellFailure, tellIfQueued } from '#ui';
import { BoardPart } from '../board-part';
import type { DocketCards } from '../list/docket-cards';
import type { OrderEntry } from './order-entry';

/** Changes to the lines of a placed order, made on its card. */
export class DocketEdits extends BoardPart {
  private readonly orderLines = inject(OrderLines);

  constructor(
    private readonly cards: DocketCards,
    private readonly entry: OrderEntry,
  ) {
    super();
  }

  async editoption(order: Docket) {
    if (order.detail.state === OrderState.cancelled) return this.screen.presentToast('Can not edit cancelled order');
    const lines = withLineIds(order.detail.item);
    const [line, another] = lines.filter(({ checked }) => checked);
    if (another) return this.screen.presentToast('Select one menu to edit option');
    if (!line) return;
    if (line.sepKey) {
      this.screen.presentToast('You cannot edit Combo Menu. Please modify the menu (remove and re-add).', 8000);
      this.cards.clearCheckItem(order);
      return this.entry.additionalMenu_modify(order);
    }

    const { data } = await this.dialogs.open(
      this.screen.heldInView,
      detailModal,
      {
        shopkey: this.shop.shopkey,
        shopname: this.shop.shopname,
        shopdata: this.shop.shopdata ?? {},
        menukey: line.menukey ?? '',
        menu: this.shop.menus.find(({ id }) => id === line.menukey),
        title: line.menuname,
        addedmenu: line,
        splitLines: splitLinesOf(lines, line),
        orderedtype: order.orderinfo.pickup,
        comment: line.comment,
      },
      { animated: false },
    );
    if (!data) return;
    await this.store(order, { lines: reworking(lines, withOptionEdit(lines, line, data, new Date())) });
  }

  async openCustomOption(order: Docket) {
    const ticked = withLineIds(order.detail.item).filter(line => line.checked);
    if (!ticked.length) return;
    const inputs = { shopdata: this.shop.shopdata ?? {}, order };
    const { data } = await this.dialogs.open(this.screen.heldInView, customoptionModal, inputs, { animated: false });
    const edit = data && addOnEdit(data, 'Custom');
    if (!edit) return;

    await this.store(order, {
      lines: editing(
        ticked.map(({ lineId }) => lineId),
        line => ({ ...edit(line), modified: true }),
      ),
      fields: (after, before) => {
        const added = linesTotal(after.detail.item) - linesTotal(before.detail.item);
        return { 'orderinfo.ordertotal': roundToCent((before.orderinfo.ordertotal || 0) + added) };
      },
    });
  }

  private async store(order: Docket, change: OrderChange) {
    // First, so that the same edit cannot be made a second time while this one is on its way.
    this.cards.clearCheckItem(order);
    try {
      tellIfQueued(this.messages, (await this.orderLines.change(order.orderkey, change)).outcome);
    } catch (error) {
      if (error instanceof LineChangeRefused) this.screen.presentToast(error.message, 5000, 'bottom', 'danger');
      else tellFailure(this.messages, 'The order was not changed.', error);
    }
  }
}
