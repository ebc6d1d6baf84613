/*
 * Handles what staff do on a single card. Folding, selecting and drafts are marks that `day` puts
 * on the docket, while notes and clearing are written to the database. Clearing by hand is judged
 * by `clearingOf` twice, before the question and again on the docket held after it.
 */
import { inject } from '@angular/core';
import { serverTime } from '#platform';
import type { Docket } from '#pos/orders';
import { KitchenPaper } from '#printing';
import { type Changes, isPaid, type Order, type OrderLine, orderPath, OrderState } from '#records';
import { rich, tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';

/**
 * Gives the fields to write, or undefined when there is nothing to clear. A paid, done order at
 * table 5 without `processdone` gets `processdone` true, `tablenowas` 5 and `tableno` null; once
 * processed and off its table, it gives undefined.
 */
function clearingOf(order: Docket | undefined): Changes<Order> | undefined {
  if (!order || !isPaid(order) || order.detail.state !== OrderState.done) return undefined;
  const { processdone, tableno = null } = order.detail;
  const offTable = { 'detail.tablenowas': tableno, 'detail.tableno': null };
  if (!processdone) return { 'detail.processdone': true, ...offTable };
  return tableno ? offTable : undefined;
}

function questionOf({ detail }: Docket) {
  if (!detail.processdone)
    return {
      header: 'Process done',
      message: rich`Manually make done & clear this order <br/>(state completed and paid)`,
      ok: 'Filter & Clear',
    };
  // No question means that the order is cleared at once.
  if (detail.tablenowas) return undefined;
  return { header: 'Clear Docket', message: 'Manually clear this order that completed and paid from the table.', ok: 'Clear' };
}

/** What staff do to a card that concerns nobody else: unfolding, selecting, the note, clearing by hand. */
export class DocketCards extends BoardPart {
  private readonly kitchenPaper = inject(KitchenPaper);

  /** The docket whose table options were opened last. */
  selecteditem?: Docket | null;

  constructor(private readonly day: BoardDay) {
    super();
  }

  clearCheckItem(order: Pick<Docket, 'orderkey'>) {
    this.day.checkLines(order, () => false);
  }

  moreoption(order: Docket) {
    this.unfold(order, 'moreon');
    this.selecteditem = order;
  }

  tooltipToggle(order: Docket) {
    this.unfold(order, 'tooltipon');
  }

  ionitemSlide(order: Docket) {
    this.day.mark(order, { isOpened: !order.isOpened, tooltipon: false });
  }

  ionitemSlideDrag(ratio: number, order: Docket) {
    // The direction does not matter: -0.6 opens the card, 0.3 closes it.
    this.day.mark(order, { isOpened: Math.abs(ratio) >= 0.5 });
  }

  toggleEditOrdernote(order: Docket) {
    // An undefined draft means that the field is closed, so an order without a comment needs '' to
    // open it. Closing drops the draft unsaved.
    this.day.mark(order, { noteDraft: order.noteDraft === undefined ? (order.orderinfo.comment ?? '') : undefined });
  }

  closeMorePanels() {
    for (const docket of this.day.data) if (docket.moreon) this.day.mark(docket, { moreon: false });
  }

  /** Opens or closes a part that only one card shows at a time. */
  private unfold(order: Docket, part: 'moreon' | 'tooltipon') {
    for (const docket of this.day.data) if (docket[part]) this.day.mark(docket, { [part]: false });
    // The loop closes the tapped card too, so a second tap closes it only if `order` still has its
    // value from before.
    this.day.mark(order, { [part]: !order[part] });
  }

  /** A combo is selected line by line, and let go as a whole. */
  checkToggleMenuitem(order: Docket, tapped: OrderLine) {
    const position = order.detail.item.indexOf(tapped);
    const combo = tapped.checked && tapped.sepKey;
    // With two checked lines of one `sepKey`, a tap on either unchecks both; a tap on an unchecked
    // one checks that line alone.
    this.day.checkLines(order, (line, at) => (at === position ? !line.checked : line.checked && !(combo && line.sepKey === combo)));
  }

  async editordernote(order: Docket) {
    const { noteDraft } = order;
    if (noteDraft === undefined) return;
    // The field closes before the saving, and the draft comes back if that fails.
    this.day.mark(order, { noteDraft: undefined });
    try {
      await this.db.update(orderPath(order.orderkey), { 'orderinfo.comment': noteDraft, 'orderinfo.commentChanged': serverTime() });
      this.kitchenPaper.noteChanged(order, noteDraft);
    } catch (error) {
      this.day.mark(order, { noteDraft });
      tellFailure(this.messages, 'The note was not saved.', error);
    }
  }

  /**
   * Unlike `filterorderManually`, this leaves the table fields alone and asks nothing.
   */
  async clearcancelledorder({ orderkey }: Docket) {
    await this.db
      .update(orderPath(orderkey), { 'detail.processdone': true })
      .catch(error => tellFailure(this.messages, 'The order was not changed.', error));
  }

  /** Takes a finished and paid order off the board and its table. */
  async filterorderManually(order: Docket) {
    if (!clearingOf(order)) return;
    const question = questionOf(order);
    if (question && !(await this.screen.ask('clear docket', () => this.messages.confirm(question)))) return;

    // Another device may have moved or cleared it while the question stood.
    const fields = clearingOf(this.day.dockets.get(order.orderkey));
    try {
      // Nothing is written if the order has been cleared or has left the day meanwhile.
      if (fields) await this.db.update(orderPath(order.orderkey), fields);
    } catch (error) {
      tellFailure(this.messages, 'The docket was not cleared.', error);
    }
  }
}
