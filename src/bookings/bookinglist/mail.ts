import type { Environment } from '#platform';
import { type KeyedBooking, moneyText, type Shop } from '#records';
import { rich, withoutLinks } from '#records/markup';
import { partyText, tablesText } from '../wording';

export type MailKind = 'confirm' | 'cancel';

const LINK = 'display:inline-block;margin:0 8px 8px 0;padding:12px 18px;border-radius:12px;font-weight:600;text-decoration:none';

/** The request to `/emailsend`. A confirmation holds the two links that are the guest's only way back to the booking. */
export function bookingMail(
  kind: MailKind,
  booking: KeyedBooking,
  shop: Shop,
  { appWebOrigin, invoice }: Pick<Environment, 'appWebOrigin' | 'invoice'>,
) {
  const { key, email, bookingdate, noteConfirmText, depositamount } = booking;
  // Anybody can book in somebody else's name, and a cancellation is mailed too.
  const [name, note, tables] = [booking.name, booking.note, tablesText(booking)].map(withoutLinks);
  const shopname = shop.name ?? booking.shopname ?? '';
  const headline = `Your booking is ${kind === 'cancel' ? 'cancelled' : 'confirmed'}`;
  const facts = Object.entries({
    Date: bookingdate.text,
    People: partyText(booking),
    Table: tables,
    Deposit: depositamount && `${moneyText(depositamount)} paid`,
    'Your note': note,
    'Our reply': kind === 'confirm' && noteConfirmText,
  }).flatMap(([label, value]) =>
    value
      ? rich`<tr><td style="padding:6px 16px 6px 0;color:#5a5d63;vertical-align:top">${label}</td><td style="padding:6px 0;font-weight:600">${value}</td></tr>`
      : [],
  );
  const links = rich`<a href="${appWebOrigin}/bk/ed/${encodeURIComponent(key)}" style="${LINK};color:#fff;background:#222428">Change booking</a>
    <a href="${appWebOrigin}/bk/cc/${encodeURIComponent(key)}" style="${LINK};color:#222428;background:#e9e9e6">Cancel booking</a>`;

  const content = rich`<div style="max-width:520px;margin:0 auto;padding:24px;font:16px/1.5 system-ui,sans-serif;color:#222428">
  <p style="margin:0;font-weight:700;color:#cf2a1a">${shopname}</p>
  <h1 style="margin:4px 0 16px;font-size:24px">${headline}</h1>
  <p>Hello ${name}, ${kind === 'cancel' ? 'we hope to see you another time.' : 'we look forward to seeing you.'}</p>
  <table style="margin-bottom:24px;border-collapse:collapse">${facts}</table>
  ${kind === 'confirm' ? links : ''}
  <p style="font-size:14px;color:#5a5d63">${[shopname, shop.address, shop.contact].filter(Boolean).join('\n')}</p>
</div>`;
  return {
    bookingkey: key,
    from: `"${shopname.replace(/["<>\\]/g, '')}" <${invoice.sender}>`,
    dest: email,
    subject: `${headline}: ${shopname}, ${bookingdate.text}`,
    content: content.html,
  };
}
