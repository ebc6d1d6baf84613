import { type Booking, BookingState, harmless, moneyText, nameOfShop, type Shop } from '#records';
import { partyText, tablesText } from '#records/bookings';
import { type Rich, rich } from '#records/markup';
import { invoiceSettings } from '../../settings';
import type { Mail } from '../outside';

const LINK = 'display:inline-block;margin:0 8px 8px 0;padding:12px 18px;border-radius:12px;font-weight:600;text-decoration:none';

const LONGEST_TEXT = 300;

/** `linkTo` leads to the form that changes ("ed") or cancels ("cc") the booking: the guest's only way back to it. */
export function bookingMail(booking: Booking, shop: Shop, linkTo: (way: 'ed' | 'cc') => Rich): Mail {
  const { email, bookingdate, noteConfirmText, depositamount } = booking;
  const isCancelled = booking.state === BookingState.cancelled;
  // Anybody can book in somebody else's name, and a cancellation is mailed too.
  const [name, note, date] = [booking.name, booking.note, bookingdate.text].map(text => harmless(text, shop).slice(0, LONGEST_TEXT));
  // Together, the numbers of several tables look like an account.
  const tables = String(tablesText(booking))
    .split(' / ')
    .map(table => harmless(table, shop));
  const shopname = nameOfShop({ name: shop.name ?? booking.shopname });
  const headline = `Your booking is ${isCancelled ? 'cancelled' : 'confirmed'}`;
  const facts = Object.entries({
    Date: date,
    People: partyText(booking),
    Table: tables.join(' / ').slice(0, LONGEST_TEXT),
    Deposit: depositamount && `${moneyText(depositamount)} paid`,
    'Your note': note,
    'Our reply': !isCancelled && noteConfirmText?.slice(0, LONGEST_TEXT),
  }).flatMap(([label, value]) =>
    value
      ? rich`<tr><td style="padding:6px 16px 6px 0;color:#5a5d63;vertical-align:top">${label}</td><td style="padding:6px 0;font-weight:600">${value}</td></tr>`
      : [],
  );
  const links = rich`<a href="${linkTo('ed')}" style="${LINK};color:#fff;background:#222428">Change booking</a>
    <a href="${linkTo('cc')}" style="${LINK};color:#222428;background:#e9e9e6">Cancel booking</a>`;

  const content = rich`<div style="max-width:520px;margin:0 auto;padding:24px;font:16px/1.5 system-ui,sans-serif;color:#222428">
  <p style="margin:0;font-weight:700;color:#cf2a1a">${shopname}</p>
  <h1 style="margin:4px 0 16px;font-size:24px">${headline}</h1>
  <p>Hello ${name}, ${isCancelled ? 'we hope to see you another time.' : 'we look forward to seeing you.'}</p>
  <table style="margin-bottom:24px;border-collapse:collapse">${facts}</table>
  ${isCancelled ? '' : links}
  <p style="font-size:14px;color:#5a5d63">${[shopname, shop.address, shop.contact].filter(Boolean).join('\n')}</p>
</div>`;
  return {
    from: `"${shopname.replace(/["<>\\]/g, '')}" <${invoiceSettings('').sender}>`,
    dest: email?.trim() ?? '',
    subject: `${headline}: ${shopname}, ${date}`,
    content: content.html,
  };
}
