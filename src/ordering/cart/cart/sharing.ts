import { inject } from '@angular/core';
import type { Order, OrderLine } from '#records';
import type { OrderDraft, OrderRefusal, PlacedOrder, TakenOut } from '#records/sale';
import { OrderChecks } from '../checkout/order-checks';
import { objectionsTo, refusedLines } from '../checkout/ordering-rules';
import { reachedText } from '../checkout/placed-orders';
import { combinedNote, type CombinedOrder, orderIdOf, SharedCarts } from '../checkout/shared-carts';
import { unordered } from '../checkout/unordered';
import type { Share } from '../checkout/waiting-share';
import { goneText } from './change-alert';
import type { Ordering } from './ordering';

/** Orders the lines of all guests at a table together. */
export class Sharing {
  /** The guest's lines in the table's shared cart, and that cart as a whole. */
  share?: Share;
  sumorder?: CombinedOrder;
  waitforothers = false;

  private readonly sharedCarts = inject(SharedCarts);
  private readonly checks = inject(OrderChecks);

  private readonly visit = this.ordering.visit;
  private readonly sending = this.ordering.sending;
  private readonly clearance = this.ordering.clearance;

  constructor(private readonly ordering: Ordering) {}

  get tblorderconfirmed() {
    return !!this.sumorder;
  }

  /** "Place order" */
  confirm() {
    const { setTableorderPassword, cart_option } = this.visit;
    return setTableorderPassword && cart_option.sumorder ? this.handOver() : this.ordering.checkout();
  }

  /** Puts the guest's lines into the table's cart. The shop's rules are for the table's order as a whole. */
  private async handOver() {
    const { visit, clearance, ordering } = this;
    await clearance.unlessCheckingOut(async () => {
      const { entry, tableno, lines } = visit;
      const { comment, customMemo } = ordering.wishes;
      if (!(await clearance.mayOrder({ rules: false })) || tableno === null || !(await ordering.paying.isClear())) return;
      // After a reload nobody could tell whether the table's order has taken these lines.
      lines.keep(undefined);
      const share = await this.sharedCarts
        .handOver({ entry, tableno, ...clearance.code, typed: { comment, customMemo } }, ordering.wishes.note)
        .finally(() => lines.recount());
      lines.clear();
      if (!visit.left) this.sumDirectororderTable(share);
    });
  }

  /** Shows the table's cart, and follows it until it is ordered. */
  sumDirectororderTable(share: Share) {
    Object.assign(this.ordering.wishes, share.typed);
    this.share = share;
    this.sumorder = { entry: share.entry, handovers: [] };
    this.visit.held.open('shared cart', () =>
      this.sharedCarts.watch(share, {
        changed: combined => {
          // The same lines may be on the screen with newer prices.
          if (outline(combined) !== (this.sumorder && outline(this.sumorder))) this.sumorder = combined;
        },
        takenOut: taken => this.tellTakenOut(share, taken),
        placed: () => this.donebyother(),
        lost: () => {
          if (this.sending.placement) return;
          const { item } = share.entry;
          this.backToForm(share, item);
          void this.visit.messages.alert({ message: `${namesOf(item)} was not ordered and is in your cart again.` });
        },
      }),
    );
  }

  async alldoneorder() {
    await this.clearance.unlessCheckingOut(async () => {
      const { share, ordering } = this;
      if (!share || !this.sumorder?.handovers.length) return;
      const sumorder = await this.withinRules(share, this.sumorder);
      const id = sumorder && orderIdOf(sumorder);
      if (!id || this.sending.placement || !this.share) return;

      const handovers = sumorder.handovers.map(handover => handover.id);
      const orderdata = ordering.initorderdata(ordering.paying.sale(false, sumorder.entry));
      orderdata.orderinfo.comment = combinedNote(sumorder);
      this.sending.openDonePageModal(
        { ...ordering.requestOf(orderdata, id), handovers },
        {
          placed: order => void this.placedTogether(share, order, orderdata),
          refused: refusal => void this.refusedTogether(share, sumorder, refusal),
        },
      );
    });
  }

  donebyother() {
    this.visit.held.release('shared cart');
    if (this.sending.placement) return;
    this.visit.gv.refreshhomerequire = true;
    // It is this guest's order too: the phone moves on with it, and the guest is thanked when it is paid.
    const found = (placed: PlacedOrder, order: Order) => void this.sending.saveLastTableorder(placed, order);
    this.sending.showPlaced().showOthers(this.sumorder && orderIdOf(this.sumorder), found);
  }

  /**
   * The table's order as the shop's rules let it pass. Other guests' lines that they refuse go back to those guests.
   * When the guest's own are refused there is no order: the guest has the form again to put it right.
   */
  private async withinRules(share: Share, sumorder: CombinedOrder): Promise<CombinedOrder | undefined> {
    const { terms, shopdata, messages } = this.visit;
    if (!terms.checksRules) return sumorder;
    const options = shopdata.cart_option ?? undefined;
    const earlier = await this.checks.earlierLines(sumorder.entry, share.tableno, options);
    const refused = refusedLines(allLines(sumorder), earlier, options);
    if (!refused.length) return sumorder;

    const own = ownLines(sumorder, share).filter(line => refused.includes(line));
    if (!own.length) {
      const rest = await this.sharedCarts.takeOut(share, sumorder, refused, 'rule');
      void messages.alert({ message: `${namesOf(refused)} cannot be ordered like this and went back to the guest who chose it.` });
      return rest;
    }

    await this.takeShareBack(share);
    const passing = allLines(sumorder).filter(line => !refused.includes(line));
    for (const objection of objectionsTo(own, [...earlier, ...passing], options)) void messages.alert(objection);
    return undefined;
  }

  private async takeShareBack(share: Share) {
    // The watch would take the lines' going for an order.
    this.visit.held.release('shared cart');
    let item: OrderLine[] | undefined;
    try {
      item = await this.sharedCarts.takeBack(share);
    } finally {
      if (item) this.backToForm(share, item);
      else if (!this.visit.left) this.sumDirectororderTable(share);
    }
  }

  /** Leaves the table's order, with these lines in the guest's own cart. */
  private backToForm(share: Share, item: OrderLine[]) {
    this.visit.held.release('shared cart');
    this.share = this.sumorder = undefined;
    this.waitforothers = false;
    this.visit.takeEntry({ ...share.entry, item: [...item, ...this.visit.lines.lines] });
  }

  private tellTakenOut(share: Share, { lines, reason, nothingLeft }: TakenOut) {
    const { messages, shopdata } = this.visit;
    const returned = reason === 'rule' ? lines : [];
    if (nothingLeft) this.backToForm(share, returned);
    else if (returned.length) this.visit.lines.putBack({ ...share.entry, item: returned });

    if (reason === 'gone') return void messages.alert({ header: 'The menu has changed', message: goneText(namesOf(lines)) });
    const [objection] = objectionsTo(lines, [], shopdata.cart_option ?? undefined);
    const message = `${namesOf(lines)} was not ordered and is in your cart again.\n${objection?.message ?? ''}`.trim();
    void messages.alert({ header: objection?.header, message });
  }

  private async placedTogether(share: Share, order: PlacedOrder, orderdata: OrderDraft) {
    if (this.visit.left) this.visit.presentToast(reachedText(order, orderdata), 5000);
    if (!(await this.sharedCarts.wasLeftOut(share))) return this.sending.saveLastTableorder(order, orderdata);
    this.sending.backToCart();
    this.waitforothers = false;
    void this.visit.messages.alert({
      message: 'The others ordered a moment before your items arrived. Please send yours as well.',
    });
  }

  /** New prices are shown in the table's order. Whatever else is wrong, the guest has their own lines back to put it right. */
  private async refusedTogether(share: Share, sumorder: CombinedOrder, refusal: OrderRefusal) {
    if (refusal.reason === 'changed') {
      const rest = await this.clearance.unlessCheckingOut(() => this.withoutGone(share, sumorder, refusal));
      if (!rest) return;
      if (rest.entry.item.length) {
        this.sumorder = rest;
        this.waitforothers = false;
        return this.clearance.tellRefusal(refusal);
      }
    }
    this.backToForm(share, ownLines(sumorder, share));
    this.sharedCarts.withdraw(share);
    this.ordering.refused(refusal);
  }

  /** The table's order as the shop sells it now. The guests whose lines are sold no longer are told. */
  private async withoutGone(share: Share, sumorder: CombinedOrder, { entry, gone }: OrderRefusal & { reason: 'changed' }) {
    // By more than the name: of two lattes, only the one with oat milk may be sold out.
    const dropped = allLines(sumorder).filter(line => gone.includes(line.menuname) && unordered([line], entry.item).includes(line));
    const { handovers } = dropped.length ? await this.sharedCarts.takeOut(share, sumorder, dropped, 'gone') : sumorder;
    return { entry, handovers };
  }
}

const outline = ({ handovers }: CombinedOrder) => handovers.map(({ id, lines }) => `${id}:${lines.length}`).join();
const allLines = ({ handovers }: CombinedOrder) => handovers.flatMap(({ lines }) => lines);
const ownLines = ({ handovers }: CombinedOrder, share: Share) => handovers.find(({ id }) => id === share.id)?.lines ?? [];
const namesOf = (lines: OrderLine[]) => [...new Set(lines.map(line => line.menuname))].join(', ');
