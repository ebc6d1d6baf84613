/** What staff are asked before an order, or some of its lines, is cancelled. */
import type { CancelReason } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { OrderState } from '#records';
import { isMarketplaceOrder } from '#records/confirm';
import { lineIdsOf } from '#records/line-changes';
import { comboOf } from '#records/lines';
import { askOnce, rich, type Wording } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { Board } from '../../board';
import { refundRest } from './refunds';
import { tellMarketplace } from './writers';

/** The first is preselected; the one without a `cancelreason` is typed. */
type Reasons = (CancelReason & { label: string })[];

/**
 * The position in this list is the value of the option, so reordering also changes which reason is
 * preselected.
 */
const shopReasons: Reasons = [
  { canceled: 'cancelorder', label: 'Cancel without message', cancelreason: 'Order cancelled' },
  { canceled: 'outstock', label: 'Out of Stock', cancelreason: 'Out of stock' },
  { canceled: 'incorrect', label: 'Incorrect information', cancelreason: 'Incorrect menu information' },
  { canceled: 'callyou', label: 'will call you right back', cancelreason: 'call you right back' },
  { canceled: 'inperson', label: 'Enter custom comment' },
];

/**
 * Built from code and label pairs; the label is stored as the reason too. The code reaches the
 * marketplace through tellMarketplace, so rewording a label is a smaller change than renaming a
 * key.
 */
const marketplaceReasons: Reasons = [
  ...Object.entries({
    KITCHEN_CLOSED: 'Kitchen Closed',
    STORE_CLOSED: 'Store Closed',
    CUSTOMER_CALLED_TO_CANCEL: 'Customer Called to Cancel',
    RESTAURANT_TOO_BUSY: 'Restaurant too Busy',
  }).map(([canceled, label]) => ({ canceled, label, cancelreason: label })),
  { canceled: 'OTHER', label: 'Other Reason' },
];

/**
 * Shared by the shop's and the marketplace's question; each adds its own subHeader.
 */
const WHOLE_ORDER = { header: 'Cancel All', message: rich`<p>Do you want to cancel this order?</p>`, cancel: 'No', ok: 'Yes' };

/**
 * Entry to both ways of cancelling. The next steps are called on the board, not directly in this
 * module, so whatever the board has under those names is what runs.
 */
export async function checkCancelLock(board: Board, kind: 'item' | 'all', order: Docket) {
  board.mark(order, { isOpened: false });
  const role = board.gv.user?.shopowner;
  // The passcode is asked when the lock is on and the user has no role or is 'staff'. Another
  // role, or a shop without the lock, goes straight on.
  if (board.POS_options?.lockCancelOrder && (!role || role === 'staff')) {
    const code = board.authdata.codes?.password_manage;
    const ask = () => askPasscode(board.messages, { header: 'Cancel Order Locked', placeholder: 'Enter password', code, staysOpen: true });
    // Anything but a truthy answer stops here, before a question about the order is shown.
    if (!(await askOnce(board.heldInView, 'cancel', ask))) return;
  }
  await (kind === 'item' ? board.cancelitem(order) : board.cancelall(order));
}

/**
 * Sorts orders by what their payment needs. No piid, or money already returned, goes straight to
 * the reason; a cancelled order with a piid is checked for an owed refund first, so it is not
 * cancelled twice. The question about money is left for live orders with an unreturned payment.
 */
export async function cancelall(board: Board, order: Docket) {
  if (!order.orderinfo.piid) return board.cancelallreason(order);
  if (order.detail.state === OrderState.cancelled) return offerOwedRefund(board, order);
  if (order.orderinfo.refunded) return board.cancelallreason(order);
  const way = await askOnce(board.heldInView, 'cancel', () =>
    board.messages.alert({
      header: 'Refund App Pay',
      message:
        'This cancel will refund customer Credit Card payment and accur cancel fee on your account. Are you sure to cancel this order?',
      buttons: [
        { text: 'No', role: 'cancel' },
        { text: 'Partly refund ONLY.', value: 'part' },
        { text: 'Yes, cancel ALL and refund.', value: 'all' },
      ],
    }),
  );
  // 'part' returns money and cancels no line; 'all' goes on to ask for a reason, and closing that
  // question still leaves the order as it was. Another answer does nothing.
  if (way === 'part') await board.cancelapppaidpartly(order);
  if (way === 'all') await board.cancelallreason(order);
}

/**
 * Covers an order whose cancellation went through but whose refund did not, for instance because
 * staff gave up on it. It can be offered again until the order counts as refunded.
 */
async function offerOwedRefund(board: Board, order: Docket) {
  if (order.orderinfo.refunded) return board.presentToast('This order has been cancelled and refunded.');
  const message = 'This order is cancelled, but the customer has not got the money back yet.';
  const ask = () => board.messages.confirm({ header: 'Refund App Pay', message, cancel: 'No', ok: 'Refund' });
  if (await askOnce(board.heldInView, 'cancel', ask)) await refundRest(board, order, order.detail.item);
}

/**
 * The marketplace check comes first because the shop's codes would mean nothing there.
 */
export async function cancelallreason(board: Board, order: Docket) {
  if (isMarketplaceOrder(order)) return board.uberCancel(order);
  const hint = rich`<p class="warn">*If you want to cancel several items only, <br/>touch the items first on the order<br/>(un-paid orders only)</p>`;
  // Paid orders get the bare question, as the hint speaks of unpaid ones.
  const message = order.orderinfo.paid ? WHOLE_ORDER.message : rich`${WHOLE_ORDER.message}${hint}`;
  const reason = await askReason(board, shopReasons, { ...WHOLE_ORDER, subHeader: placeOf(board, order), message }, () =>
    board.customCancelReasonAll(),
  );
  if (reason) await board.cancelallfunc(order, reason);
}

/**
 * Both conditions guard the message to the marketplace: a reason was given, and cancelallfunc
 * reported a cancellation.
 */
export async function uberCancel(board: Board, order: Docket) {
  const reason = await askReason(board, marketplaceReasons, { ...WHOLE_ORDER, subHeader: 'Uber' }, () => board.uberCancelAllReason());
  if (reason && (await board.cancelallfunc(order, reason))) await tellMarketplace(board, order, reason);
}

/**
 * Three sets of lines play a part: the ticked ones, the meant ones, which add the rest of their
 * combos and leave out cancelled lines, and the ids that stand for the meant ones in the write.
 */
export async function cancelitem(board: Board, order: Docket) {
  const lines = order.detail.item;
  const ticked = lines.filter(line => line.checked);
  if (!ticked.length) return board.presentToast('No checked items to cancel');
  // If two ticked lines belong to one combo of three, the result is those three lines once, not
  // six, because the full list is filtered.
  const meant = lines.filter(line => !line.canceled && ticked.some(one => comboOf(lines, one).includes(line)));
  // Compares with the order's own count of active items; equality means nothing would remain.
  const isLast = meant.length === order.activeitem;
  // The marketplace must hear of it, in its own codes.
  if (isLast && order.orderinfo.uberOrderId) return board.uberCancel(order);

  // Fixed before staff are asked, so ticking other lines while the question is open does not alter
  // what is cancelled.
  const ids = lineIdsOf(lines, line => meant.includes(line));
  const list = meant.map(({ menuname, quantity }) => rich`<li>${menuname} x${quantity}</li>`);
  const question = {
    header: meant.length > 1 ? 'Cancel Items' : 'Cancel Item',
    subHeader: placeOf(board, order),
    message: rich`<p>Are you sure want to cancel below item${ticked.length > 1 ? 's' : ''}?</p><ul>${list}</ul>`,
    cancel: 'Close',
    ok: 'Done',
  };
  const reason = await askReason(board, shopReasons, question, () => board.customCancelReasonItem());
  if (reason) await board.cancelitemfunc(order, ids, reason);
}

/**
 * For dine-in, tableno is tried before dineinno, and with neither the bare word is shown. A
 * dineinno of 12 in a shop that is not of type 'table' reads "Dine-in. 12".
 */
function placeOf({ POSTYPE }: Board, { orderinfo: { pickup }, detail }: Docket) {
  if (pickup !== 'dinein') return pickup === 'delivery' ? 'Delivery' : 'Takeaway';
  const number = detail.tableno || detail.dineinno;
  return number ? `${POSTYPE === 'table' ? 'Table' : 'Dine-in'}. ${number}` : 'Dine-in';
}

/**
 * Gives undefined when the choice is closed, or when typed text is missing or blank; callers take
 * that as a change of mind. The label is left out of the result.
 */
async function askReason(
  { heldInView, messages }: Board,
  choices: Reasons,
  question: { header: string; subHeader: string; message: Wording; cancel: string; ok: string },
  askForText: () => Promise<string | undefined>,
): Promise<CancelReason | undefined> {
  const options = choices.map(({ label }, at) => ({ label, value: at, checked: at === 0 }));
  const chosen = await askOnce(heldInView, 'cancel', () => messages.choose({ ...question, options }));
  // A plain falsy test would discard index 0, the preselected reason.
  if (chosen === undefined) return undefined;
  const { canceled, cancelreason } = choices[chosen];
  // The typed prompt opens after the choice has closed, and just for an entry without a
  // cancelreason.
  const text = cancelreason ?? (await askForText())?.trim();
  return text ? { canceled, cancelreason: text } : undefined;
}

/** The question stays until something is typed, or it is closed. */
export function typeReason({ heldInView, messages }: Board, header: string, message = 'Enter custom reason', placeholder = message) {
  // The placeholder falls back to the message, and also serves as the field's label.
  const field = { label: placeholder, placeholder, attributes: { maxlength: 300 } };
  return askOnce(heldInView, 'cancel', () =>
    messages.prompt({ header, message, field, cancel: 'Close', ok: 'Done', check: text => !!text.trim() }),
  );
}
