/** What the page reads when it opens, and again after its settings. */
import { type Booking, bookingPath, BookingState, shopPath } from '#records';
import { dayOfBooking, timeOfBooking } from '#records/bookings';
import { settingModal } from '../dialogs';
import type { BookingPage } from './booking.page';
import { datechanged } from './day';
import { checkGuestLimit } from './seating';
import { cancelrequest } from './submission';
import { adoptShop, showForm, showResult } from './views';

const LINKS = ['ed', 'cc'];

export async function start(page: BookingPage) {
  const handedOver = page.gv.bookingpredata?.bookingdate;
  page.gv.bookingpredata = undefined;
  page.trouble = undefined;
  try {
    await page.held.latest('loading', Promise.all([page.authdata.knownUser(), getbookingdata(page).then(() => getshopdata(page))]));
  } catch (error) {
    console.warn('The booking page did not load.', error);
    page.trouble = 'not loaded';
  }
  if (page.nodata || page.trouble) return;

  page.shopmember = page.routeId === page.gv.user?.shopkey && page.routeId === page.shopkey;
  if (page.routeId === 'cc' && page.bookingCopied) return askToCancel(page, page.bookingCopied);
  if (page.bookingCopied) return showForm(page, page.bookingCopied);

  page.shoploading = false;
  checkGuestLimit(page);
  const hasTime = handedOver?.endvalue !== undefined;
  datechanged(page, handedOver && dayOfBooking(handedOver.value), hasTime ? timeOfBooking(handedOver.value) : undefined);
  if (!page.useBooktime && hasTime) page.bookingdate = handedOver;
  if (!page.price) return;
  const interrupted = await page.deposit.prepare(page.shopkey);
  if (interrupted) await resume(page, interrupted);
}

/** Until it is known what became of an interrupted payment, a new try goes under the same key, so that it is charged once. */
async function resume(page: BookingPage, { key, booking }: { key: string; booking: Promise<Booking | undefined> }) {
  page.newKey = key;
  const paid = await booking;
  if (!paid || page.newKey !== key) return;
  page.newKey = page.db.newId();
  showResult(page, paid);
}

async function getbookingdata(page: BookingPage) {
  if (!page.bookingkey) return;
  const stored = await page.db.get(bookingPath(page.bookingkey));
  page.nodata = !stored || stored.type === 'block';
  page.bookingCopied = stored;
}

/** A booking is amended by its own shop's options, whatever shop the address names. */
async function getshopdata(page: BookingPage) {
  if (page.nodata) return;
  const shopkey = page.bookingCopied?.shopkey ?? page.routeId;
  const shop = LINKS.includes(shopkey) ? undefined : await page.db.get(shopPath(shopkey));
  if (!shop) return void (page.trouble = 'no shop');
  page.shopkey = shopkey;
  adoptShop(page, shop);
}

async function askToCancel(page: BookingPage, booking: Booking) {
  if (booking.state !== BookingState.cancelled) return cancelrequest(page);
  page.edit = 'cancel';
  showResult(page, booking);
}

export async function opensetting(page: BookingPage) {
  const { data } = await page.dialogs.open(page.held, settingModal, { shopkey: page.shopkey });
  if (!data) return;
  adoptShop(page, { ...page.shop, bookingOption: data.bookingOption, gridSet: data.gridTables });
  checkGuestLimit(page);
  datechanged(page, undefined);
}
