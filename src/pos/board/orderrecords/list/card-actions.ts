import type { Docket } from '#pos/orders';
import type { OrderLine } from '#records';
import type { Board } from '../../board';

type Action<More extends unknown[] = []> = (board: Board, order: Docket, ...more: More) => unknown;

/** What each control of a docket card has the board do. */
const cardActions = {
  // The card itself
  moreoption: (board, order) => board.moreoption(order),
  toggleBill: (board, order) => board.setPayArr(board.payArr.length ? [] : (order.orderinfo.ordernoArr ?? [])),
  checkToggleMenuitem: (board, order, line: OrderLine) => board.checkToggleMenuitem(order, line),
  clearCheckItem: (board, order) => board.clearCheckItem(order),
  toggleEditOrdernote: (board, order) => board.toggleEditOrdernote(order),
  typeOrdernote: (board, order, noteDraft: string) => board.mark(order, { noteDraft }),
  editordernote: (board, order) => board.editordernote(order),
  tooltipToggle: (board, order) => board.tooltipToggle(order),
  ionitemSlide: (board, order) => board.ionitemSlide(order),
  ionitemSlideDrag: (board, order, ratio: number) => board.ionitemSlideDrag(ratio, order),
  toggleDevTool: (board, order) => board.mark(order, { devTool: !order.devTool }),
  filterorderManually: (board, order) => board.filterorderManually(order),

  // Moving it on
  instantConfirm: (board, order, time?: number | 'asrequest') => board.instantConfirm(order, time),
  instantConfirm_done: (board, order) => board.instantConfirm_done(order),
  instantDone: (board, order) => board.instantDone(order),
  delay: (board, order) => board.delay(order),
  cookdone: (board, order) => board.cookdone(order),
  readytopickup: (board, order) => board.readytopickup(order),
  checkedItemstateChange: (board, order) => board.checkedItemstateChange(order, 'served'),
  clearcancelledorder: (board, order) => board.clearcancelledorder(order),
  printShortNo: (board, { orderinfo }) => orderinfo.shortno && board.printShortNo(orderinfo.shortno),
  doubleCheck: (board, { orderinfo, detail }) =>
    board.sendNoti(
      'main',
      `Order check request for [${orderinfo.orderno}]`,
      'Please press confirm button and select cook time for your customer',
      detail.shopkey,
    ),
  changeOrderStateManually: (board, order) => board.changeOrderStateManually(order),
  changeCreatedDateOrder: (board, order, localTime: string) => board.changeCreatedDateOrder(localTime, order),

  // Its lines
  additionalMenu: (board, order) => board.additionalMenu(order),
  additionalMenu_modify: (board, order) => board.additionalMenu_modify(order),
  openCustomOption: (board, order) => board.openCustomOption(order),
  editoption: (board, order) => board.editoption(order),

  // Its table, and cancelling
  dineinNumber: (board, order) => board.dineinNumber(order),

  setTable: (board, order) => board.setTable(order),
  settakeaway: (board, order) => board.settakeaway(order),
  undoTableMove: (board, order) => board.undoTableMove(order),
  setpax: (board, order, event: Event) => board.setpax(event, order),
  checkCancelLock: (board, order, kind: 'item' | 'all') => board.checkCancelLock(kind, order),

  // Paper, payment and contact
  controlPrint: (board, order) => board.controlPrint(order),
  controlPrint_longpress: (board, order) => board.controlPrint_longpress(order),
  printdocket: (board, order) => board.printdocket(order),
  appPaidInvoice: (board, order) => board.appPaidInvoice(order),
  showpaydata: (board, order) => board.showpaydata(order),
  singlepay: (board, order) => board.singlepay(order),
  markAsPaid: (board, order) => board.markAsPaid(order),
  getiteminfo: (board, { detail }) => board.getiteminfo(detail.item),
  getdocketinfo: (board, order) => board.getdocketinfo(order),
  contactToCustomer: (board, { orderinfo: { name, contact, email } }) => board.contactToCustomer(name, contact, email),
  contactTo: (board, _, contact: string) => board.contactTo(contact),
  call: (board, _, contact: string | null | undefined) => board.call(contact),
  sms: (board, _, contact: string | null | undefined) => board.sms(contact),
  gotomap: (board, order) => board.gotomap(order.deliveryinfo),
  callshop: (board, { detail }) => board.callshop(detail.shopkey),
} satisfies Record<string, Action<never[]>>;

type Actions = typeof cardActions;
type MoreOf<Handler> = Handler extends (board: never, order: never, ...more: infer More) => unknown ? More : never;

/** A control's name, and what it hands over beside its order. */
export type CardAction = { [Name in keyof Actions]: [name: Name, ...more: MoreOf<Actions[Name]>] }[keyof Actions];

export function runCardAction(board: Board, { orderkey }: Docket, action: CardAction) {
  // The card may have been drawn a moment before the last keystroke or change.
  const order = board.dockets.get(orderkey);
  if (order) actOn(board, order, action);
}

/** Also for an order that the board does not hold. */
export function actOn(board: Board, order: Docket, [name, ...more]: CardAction) {
  void (cardActions[name] as Action<unknown[]>)(board, order, ...more);
}
