/** What the page writes. Staff's writes may wait on the device; a guest is told of nothing that the shop does not have. */
import { deleteField, keepWatchingDoc, serverTime, type Transaction, type WriteOutcome } from '#platform';
import {
  type BookedTable,
  type Booking,
  bookingPath,
  bookingsPath,
  BookingState,
  HOUR_MS,
  isSameTable,
  type KeyedBooking,
  shopPath,
} from '#records';
import { bookingDate, bookingLength, bookingTime } from '#records/bookings';
import { askOnce, rich, tellFailure, tellIfQueued } from '#ui';
import type { BookingPage } from './booking.page';
import { countRoom } from './day';
import type { DepositOrder } from './deposit/deposit-payment';
import { withinBounds } from './rules/party';
import { boundsOfTables } from './seating';
import { adoptShop, showForm, showResult } from './views';

const BLOCK_PARTY = 999;

/** The booking as the form holds it; or nothing, after a toast that says what is missing. */
function filledIn(page: BookingPage): Booking | undefined {
  const { bookingdate, booking, selectedtableList, shopmember, gv } = page;
  const refuse = (why: string) => void page.messages.toast(why);
  if (!bookingdate) return refuse('Please select date and time to book');
  if (page.choosesTables && !selectedtableList.length) return refuse('Please select a table');
  const { why } = withinBounds(booking.adults, boundsOfTables(page, selectedtableList));
  if (why && page.mostTables) return refuse(why);

  return {
    ...booking,
    ...{ name: booking.name.trim(), contact: booking.contact.trim(), email: booking.email.trim() },
    shopkey: page.shopkey,
    shopname: page.shop.name ?? '',
    state: shopmember ? BookingState.confirmed : BookingState.pending,
    bookingdate: bookingDate(bookingdate.value, bookingdate.endvalue ?? bookingdate.value + bookingLength(page.bookingOption)),
    ...tableFields(page, selectedtableList),
    bookby: {
      ...{ uid: gv.user?.uid ?? null, name: gv.user?.name ?? null, shopmember },
      ...(page.bookingkey && !shopmember && { amendId: page.db.newId() }),
    },
  };
}

function tableFields(page: BookingPage, tables: BookedTable[]): Partial<Booking> {
  if (!tables.length) {
    // Where no table can be chosen, a booking keeps what it has.
    const { table, tableName, bookablePeople, minimumPeople, tablelist } = page.bookingCopied ?? {};
    return { table, tableName, bookablePeople, minimumPeople, tablelist };
  }
  if (page.mostTables) return { tablelist: tables };
  const [{ tblno, name, bookablePeople = null, minimumPeople = null }] = tables;
  return { table: tblno, tableName: isSameTable(name, tblno) ? undefined : name, bookablePeople, minimumPeople };
}

/** Fixes the booking for a payment: whatever happens to the form meanwhile, this is what is paid for. */
export function depositOrder(page: BookingPage): DepositOrder | undefined {
  const [booking, price, key] = [filledIn(page), page.price, page.newKey];
  if (!booking || !price) return undefined;
  page.held.release('sent');
  return { key, booking, price, paid: stored => created(page, { ...stored, key }), outdated: () => void reloadShop(page) };
}

export async function submit(page: BookingPage) {
  if (page.price && page.deposit.payment !== 'later') {
    const order = depositOrder(page);
    if (order) await page.deposit.pay(order);
    return;
  }
  const booking = filledIn(page);
  if (!booking) return;
  const { bookingkey, bookingCopied } = page;
  await writing(page, 'The booking was not sent.', () =>
    bookingkey && bookingCopied ? amend(page, bookingkey, bookingCopied, booking) : submitfunc(page, booking),
  );
}

async function writing(page: BookingPage, whatFailed: string, write: () => Promise<void>): Promise<boolean> {
  if (page.isSubmitting) return false;
  page.isSubmitting = true;
  try {
    await write();
    return true;
  } catch (error) {
    tellFailure(page.messages, whatFailed, error);
    // The shop may have closed its bookings, or begun to take deposits, since the page was opened.
    void reloadShop(page);
    return false;
  } finally {
    page.isSubmitting = false;
  }
}

async function reloadShop(page: BookingPage) {
  const shop = await page.db.get(shopPath(page.shopkey)).catch(() => undefined);
  if (shop) adoptShop(page, shop);
}

async function submitfunc(page: BookingPage, booking: Booking) {
  const key = page.newKey;
  const record = { ...booking, createdDate: serverTime() };
  if (page.shopmember) return created(page, { ...booking, key }, await page.db.set(bookingPath(key), record));

  await send(page, key, {
    write: async transaction => {
      const stored = await transaction.get(bookingPath(key));
      if (!stored) transaction.set(bookingPath(key), record);
      return stored ?? booking;
    },
    isIn: () => true,
    tell: stored => created(page, { ...stored, key }),
  });
}

interface Sending {
  write: (transaction: Transaction) => Promise<Booking>;
  /** Whether it has arrived, going by what is stored. */
  isIn: (stored: Booking) => boolean;
  tell: (stored: Booking) => void;
}

/**
 * The answer may be lost on what is stored: a guest would then find the table taken, by nobody else. So the booking itself
 * is listened to, which tells as soon as the server can be heard again.
 */
async function send(page: BookingPage, key: string, { write, isIn, tell }: Sending) {
  let isTold = false;
  const tellOnce = (stored: Booking) => {
    if (isTold) return;
    isTold = true;
    page.held.release('sent');
    tell(stored);
  };
  page.held.open('sent', () => keepWatchingDoc(page.db, bookingPath(key), { next: stored => stored && isIn(stored) && tellOnce(stored) }));
  const stored = await page.db.transaction(write).catch(error => {
    if (!isTold) throw error;
  });
  if (stored) tellOnce(stored);
}

function created(page: BookingPage, booking: KeyedBooking, outcome?: WriteOutcome) {
  page.newKey = page.db.newId();
  if (page.shopmember) void handOver(page, booking, outcome);
  else showResult(page, booking);
}

async function amend(page: BookingPage, key: string, stored: Booking, booking: Booking) {
  const { shopkey: _, shopname: __, state: ___, ...fields } = booking;
  const changes = {
    ...fields,
    table: fields.table ?? deleteField(),
    tableName: fields.tableName ?? deleteField(),
    tablelist: fields.tablelist ?? deleteField(),
    bookablePeople: fields.table ? fields.bookablePeople : deleteField(),
    minimumPeople: fields.table ? fields.minimumPeople : deleteField(),
  };
  const amended = { ...stored, table: undefined, tableName: undefined, tablelist: undefined, ...fields };
  if (page.shopmember) return handOver(page, { ...amended, key }, await page.db.update(bookingPath(key), changes));

  const state = BookingState.amendRequested;
  await send(page, key, {
    write: async transaction => {
      transaction.update(bookingPath(key), { ...changes, state });
      return { ...amended, state };
    },
    isIn: ({ bookby }) => bookby?.amendId === booking.bookby?.amendId,
    tell: now => {
      page.edit = 'edit';
      page.bookingCopied = now;
      countRoom(page);
      showResult(page, now);
    },
  });
}

export async function cancelrequest(page: BookingPage) {
  const { bookingkey: key, bookingCopied: booking, messages } = page;
  if (!key || !booking || page.held.has('cancel')) return;
  const sure = await askOnce(page.held, 'cancel', () =>
    messages.confirm({ header: 'Are you sure to cancel this booking?', cancel: 'No', ok: 'Yes, please' }),
  );
  const cancelled = sure && (await writing(page, 'The booking was not cancelled.', () => cancel(page, { ...booking, key })));
  if (cancelled || page.routeId !== 'cc') return;
  // A cancel link has no form to come back to. After a failure it shows here, as the answer may only be late.
  if (sure === false) await page.nav.navigateRoot(`/bk/${booking.shopkey}/${key}`);
  else if (sure && page.shoploading) showForm(page, booking);
}

async function cancel(page: BookingPage, booking: KeyedBooking) {
  const path = bookingPath(booking.key);
  const { cancelled, cancelRequested } = BookingState;
  if (page.shopmember) return handOver(page, { ...booking, state: cancelled }, await page.db.update(path, { state: cancelled }));

  await send(page, booking.key, {
    write: async transaction => {
      if ((await transaction.get(path))?.state !== cancelled) transaction.update(path, { state: cancelRequested });
      return booking;
    },
    isIn: ({ state }) => state === cancelled || state === cancelRequested,
    tell: () => {
      page.edit = 'cancel';
      showResult(page, booking);
    },
  });
}

/** Staff go back to where they came from. The calendar then offers the guest's mail, which needs a stored booking. */
async function handOver(page: BookingPage, booking: KeyedBooking, outcome: WriteOutcome = 'stored') {
  tellIfQueued(page.messages, outcome);
  if (booking.email && outcome === 'stored') page.gv.bookingconfirmletter = booking;
  if (!(await page.nav.pop())) await page.nav.navigateRoot('/bookinglist');
}

export async function blockBookingDay(page: BookingPage) {
  const note = await askOnce(page.held, 'block', () =>
    page.messages.prompt({
      header: 'Block Booking',
      message: rich`All bookings for this day will be blocked.<br/>Already registered bookings will remain unchanged.`,
      field: { placeholder: 'note', attributes: { maxlength: 300 } },
      ok: 'Block',
    }),
  );
  if (note !== undefined) await writing(page, 'The day was not blocked.', () => doBlockBookingDay(page, note));
}

async function doBlockBookingDay(page: BookingPage, note: string) {
  const { day, shopkey, shop, messages } = page;
  const starts = day ? page.bookableList.flat().map(({ time }) => bookingTime(day, time)) : [];
  if (!starts.length) return void messages.toast('No time to book for this date');
  const { outcome } = await page.db.add(bookingsPath, {
    ...{ shopkey, shopname: shop.name ?? '', name: '', email: '', contact: '', note },
    type: 'block',
    state: BookingState.confirmed,
    bookingdate: bookingDate(Math.min(...starts), Math.max(...starts) + HOUR_MS),
    adults: BLOCK_PARTY,
    children: BLOCK_PARTY,
    createdDate: serverTime(),
    bookby: { uid: null, name: null },
  });
  tellIfQueued(messages, outcome, 'BLOCKED ');
}
