// What guests ask of the staff.
import type { CallKind } from '#ordering/table-session';
import { clockTime, localDate, type Shop, shopClock } from '#records';
import { askOnce, modal } from '#ui';
import type { ClienttabletPage } from './clienttablet.page';
import { tell } from './menu/browsing';

const BLOCK_MS = 10_000;

const CALLS = {
  attendant: {
    question: { header: 'Call attendant', message: 'Do you need a help from the staff?' },
    rang: 'Requested an attendant',
    failed: 'Please call attendant in person.',
  },
  checkout: {
    question: { header: 'Checkout', message: 'Do you want to call a staff to checkout?' },
    rang: 'Requested checkout',
    failed: 'Please call to the restaurant.',
  },
};

const customeralertModal = modal(() => import('../customeralert/customeralert.page').then(m => m.CustomeralertPage), {
  cssClass: 'auto-height',
  htmlAttributes: { 'aria-label': 'Checkout' },
});

const tableOf = ({ shopkey, tableno }: ClienttabletPage) => ({ shopkey, table: String(tableno) });

function showWaiting(page: ClienttabletPage, kind?: CallKind) {
  page.waitingAttendant = kind === 'attendant';
  page.waitingCheckout = kind === 'checkout';
}

export function followCall(page: ClienttabletPage) {
  page.held.open('call', () =>
    page.calls.watch(tableOf(page), ({ call, checkout }) => Object.assign(page, { waitingAttendant: !!call, waitingCheckout: !!checkout })),
  );
}

export async function askCalling(page: ClienttabletPage, kind: CallKind) {
  if (!(await askOnce(page.heldForGuests, 'question', () => page.messages.confirm({ ...CALLS[kind].question, ok: 'Confirm' })))) return;
  await (kind === 'attendant' ? page.callattendant() : page.checkoutcall());
}

export async function raiseCall(page: ClienttabletPage, kind: CallKind) {
  const { rang, failed } = CALLS[kind];
  showWaiting(page, kind);
  if (!page.blockCalling) page.flag('blockCalling', BLOCK_MS);
  page.calls.raise(tableOf(page), kind).catch(error => {
    showWaiting(page);
    console.warn("The call is not on the staff's screens.", error);
  });
  page.presentToast((await page.calls.ring(tableOf(page), kind)) ? rang : failed);
}

/** Should the write be refused, the watch brings the call back. */
export async function offStaffCalling(page: ClienttabletPage, kind: CallKind) {
  page[kind === 'attendant' ? 'waitingAttendant' : 'waitingCheckout'] = false;
  if (page.waitingAttendant || page.waitingCheckout) return;
  await page.calls.withdraw(tableOf(page)).catch(error => console.warn('The call was not withdrawn.', error));
}

export async function checkoutinform_modal(page: ClienttabletPage) {
  await page.dialogs.open(page.heldForGuests, customeralertModal, { checkoutMessage: page.options().checkoutMessage });
}

/** "PM 9:05" on the shop's clock. */
export const formatTimestampToString = (shop: Shop, ms: number) =>
  clockTime(localDate(shopClock(shop, new Date(ms)))).replace(/(.+) (.+)/, '$2 $1');

export function noteTableTimer(page: ClienttabletPage) {
  const end = page.tableTimer?.timerout;
  if (!end) return;
  const message = `Please note that your table service is available until ${formatTimestampToString(page.shop(), end)}`;
  tell(page, { header: 'Table Service Time', message }, 'Okay');
}
