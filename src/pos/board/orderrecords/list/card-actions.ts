/*
 * Joins the controls of a docket card to the parts of the board that carry them out. A card hands
 * over a tuple of a control's name and its extra values; `runCardAction` swaps the card's order
 * for the one the day holds now, and `actOn` calls the entry in `controls`. The `CardAction` type
 * is derived from that same table, so a new entry there is at once a valid action with checked
 * values. The dialog of past dockets, which gets this object as its parent, is opened here too.
 */
import { dockethistoryModal } from '#pos/entry';
import type { Docket } from '#pos/orders';
import type { OrderLine } from '#records';
import { BoardPart } from '../board-part';
import type { Cancelling } from '../cancelling/cancelling';
import type { DocketEdits } from '../entry/docket-edits';
import type { OrderEntry } from '../entry/order-entry';
import type { BoardDay } from '../feed/board-day';
import type { TableNumbers } from '../floor/table-numbers';
import type { OrderMoves } from '../moves/order-moves';
import type { Contacts } from '../paper/contacts';
import type { DocketPaper } from '../paper/docket-paper';
import type { DocketPayment } from '../paper/docket-payment';
import type { TableGuests } from '../tables/table-guests';
import type { TableMoving } from '../tables/table-moving';
import type { Developers } from '../tools/developers';
import type { DocketCards } from './docket-cards';
import type { ListChoice } from './list-choice';

/** What each control of a docket card does. The card names the control, and hands over what it needs beside its order. */
export class CardActions extends BoardPart {
  /**
   * Each entry takes the order first, whatever order of arguments the method behind it wants.
   * `satisfies` checks that shape but keeps the names and parameter types, which `CardAction` is
   * built from; a plain annotation would widen them.
   */
  readonly controls = {
    // The card itself
    moreoption: order => this.cards.moreoption(order),
    // Any bill's limit is lifted by this tap, whichever card it comes from. Without a limit, the
    // list is narrowed to this order's numbers; an order without numbers leaves it unlimited.
    toggleBill: order => this.list.setPayArr(this.list.payArr.length ? [] : (order.orderinfo.ordernoArr ?? [])),
    checkToggleMenuitem: (order, line: OrderLine) => this.cards.checkToggleMenuitem(order, line),
    clearCheckItem: order => this.cards.clearCheckItem(order),
    toggleEditOrdernote: order => this.cards.toggleEditOrdernote(order),
    // Keeps the text on the docket only; `editordernote` is what saves it.
    typeOrdernote: (order, noteDraft: string) => this.day.mark(order, { noteDraft }),
    editordernote: order => this.cards.editordernote(order),
    tooltipToggle: order => this.cards.tooltipToggle(order),
    ionitemSlide: order => this.cards.ionitemSlide(order),
    ionitemSlideDrag: (order, ratio: number) => this.cards.ionitemSlideDrag(ratio, order),
    toggleDevTool: order => this.day.mark(order, { devTool: !order.devTool }),
    filterorderManually: order => this.cards.filterorderManually(order),

    // Moving it on
    instantConfirm: (order, time?: number | 'asrequest') => this.moves.instantConfirm(order, time),
    instantConfirm_done: order => this.moves.instantConfirm_done(order),
    instantDone: order => this.moves.instantDone(order),
    delay: order => this.moves.delay(order),
    cookdone: order => this.moves.cookdone(order),
    readytopickup: order => this.moves.readytopickup(order),
    checkedItemstateChange: order => this.moves.checkedItemstateChange(order, 'served'),
    clearcancelledorder: order => this.cards.clearcancelledorder(order),
    // An order without a short number prints nothing.
    printShortNo: ({ orderinfo }) => orderinfo.shortno && this.paper.printShortNo(orderinfo.shortno),
    doubleCheck: ({ orderinfo, detail }) =>
      this.moves.sendNoti(
        'main',
        `Order check request for [${orderinfo.orderno}]`,
        'Please press confirm button and select cook time for your customer',
        detail.shopkey,
      ),
    // The tools are awaited at each use, and then get the order as it was when the control was
    // tapped.
    changeOrderStateManually: async order => (await this.developers.tools()).changeOrderStateManually(order),
    changeCreatedDateOrder: async (order, localTime: string) => (await this.developers.tools()).changeCreatedDateOrder(localTime, order),

    // Its lines
    additionalMenu: order => this.entry.additionalMenu(order),
    additionalMenu_modify: order => this.entry.additionalMenu_modify(order),
    openCustomOption: order => this.edits.openCustomOption(order),
    editoption: order => this.edits.editoption(order),

    // Its table, and cancelling
    dineinNumber: order => this.numbers.dineinNumber(order),
    setTable: order => this.moving.setTable(order),
    settakeaway: order => this.moving.settakeaway(order),
    undoTableMove: order => this.moving.undoTableMove(order),
    // The arguments change places here: ['setpax', event] calls this entry with (order, event),
    // and the part gets (event, order).
    setpax: (order, event: Event) => this.guests.setpax(event, order),
    checkCancelLock: (order, kind: 'item' | 'all') => this.cancelling.checkCancelLock(kind, order),

    // Paper, payment and contact
    controlPrint: order => this.paper.controlPrint(order),
    controlPrint_longpress: order => this.paper.controlPrint_longpress(order),
    printdocket: order => this.paper.printdocket(order),
    appPaidInvoice: order => this.paper.appPaidInvoice(order),
    showpaydata: order => this.payment.showpaydata(order),
    singlepay: order => this.payment.singlepay(order),
    markAsPaid: order => this.payment.markAsPaid(order),
    getiteminfo: async ({ detail }) => (await this.developers.tools()).getiteminfo(detail.item),
    getdocketinfo: async order => (await this.developers.tools()).getdocketinfo(order),
    contactToCustomer: ({ orderinfo: { name, contact, email } }) => this.contacts.contactToCustomer(name, contact, email),
    // The card hands over the number itself for this control and the next two, so the order is
    // ignored.
    contactTo: (_, contact: string) => this.contacts.contactTo(contact),
    call: (_, contact: string | null | undefined) => this.contacts.call(contact),
    sms: (_, contact: string | null | undefined) => this.contacts.sms(contact),
    gotomap: order => this.contacts.gotomap(order.deliveryinfo),
    // Goes by the shop of the order, which need not be the one the board is signed in to.
    callshop: ({ detail }) => this.contacts.callshop(detail.shopkey),
  } satisfies Record<string, (order: Docket, ...more: never[]) => unknown>;

  constructor(
    private readonly list: ListChoice,
    readonly day: BoardDay,
    private readonly cards: DocketCards,
    private readonly moves: OrderMoves,
    private readonly developers: Developers,
    private readonly entry: OrderEntry,
    private readonly edits: DocketEdits,
    private readonly numbers: TableNumbers,
    private readonly moving: TableMoving,
    private readonly guests: TableGuests,
    readonly cancelling: Cancelling,
    readonly paper: DocketPaper,
    private readonly payment: DocketPayment,
    readonly contacts: Contacts,
  ) {
    super();
  }

  /**
   * Only the key of the given docket is used. An order that the day no longer holds is passed over
   * without a message.
   */
  runCardAction({ orderkey }: Docket, action: CardAction) {
    // The card may have been drawn a moment before the last keystroke or change.
    const order = this.day.dockets.get(orderkey);
    if (order) this.actOn(order, action);
  }

  /** Also for an order that the board does not hold. */
  actOn(order: Docket, [name, ...more]: CardAction) {
    // Once the tuple is taken apart, TypeScript no longer ties the name to its extra values, hence
    // the cast; `CardAction` has already matched them for the caller. The result is dropped, so
    // callers cannot wait for a control that is asynchronous.
    void (this.controls[name] as (order: Docket, ...more: unknown[]) => unknown)(order, ...more);
  }

  /** The day's dockets of a table, an order type or the whole shop, also those that have left the board. Their cards have some of these controls. */
  openDocketHistory() {
    // A shop that the day is filtered to goes before the board's own `shopkey`, and the period is
    // the one the day is showing.
    const { market, shopdata, printStatus, shopkey } = this.shop;
    return this.dialogs.open(this.screen.heldInView, dockethistoryModal, {
      parent: this,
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

type Controls = CardActions['controls'];
/**
 * Takes the parameters after the order as a tuple: `typeOrdernote` gives [noteDraft: string],
 * `delay` gives an empty one. With `never` as the order's type, a control matches whatever its
 * first parameter is.
 */
type MoreOf<Control> = Control extends (order: never, ...more: infer More) => unknown ? More : never;

/** A control's name, and what it hands over beside its order. */
export type CardAction = { [Name in keyof Controls]: [name: Name, ...more: MoreOf<Controls[Name]>] }[keyof Controls];
