/*
 * Builds the mail of a tax invoice from a shop, an order and a bill. invoiceMail settles the
 * shop's name once and returns sender, recipient, subject and HTML; nothing is sent here.
 * invoiceHtml gets the wording and amounts as plain rows from lineRows and totalRows and only puts
 * markup round them. The pieces are made with the rich tag and nested as such, and the finished
 * page alone is turned into a string.
 */
import type { BillDocket, SubBill } from '../bill';
import { rich } from '../markup';
import type { OrderDetail } from '../order';
import { nameOfShop, type Shop } from '../shop';
import { toDate } from '../stamp';
import { lineRows, type LineRow, refundsOf, type TotalRow, totalRows } from './rows';
import { placeLabel } from '../place-label';

export interface InvoiceSettings {
  /** The address that invoices come from. */
  sender: string;
  /** The platform's own addresses, for the footer. */
  contact: string;
  /**
   * Where the platform's name in the footer links to.
   */
  webAddress: string;
  checkmarkImage: string;
  logoImage: string;
}

/** An order or a counter's docket; `timenow` is the date of issue. */
export interface InvoicedOrder extends Pick<BillDocket, 'timenow' | 'ordernoArr'> {
  /**
   * Read only when `ordernoArr` is missing or empty.
   */
  orderinfo: { orderno?: string };
  detail: Pick<OrderDetail, 'dineinno' | 'tableName' | 'tableno'>;
}

/**
 * For a split bill, `order` can stay the same while `bill` and `suffix` differ from part to part.
 */
export interface Invoice {
  shop: Shop;
  order: InvoicedOrder;
  bill: SubBill;
  /** Follows the order numbers: " - 02" for the second part of a split bill. */
  suffix?: string;
}

/**
 * The resolved name is put back into the shop, so that sender, subject and page agree on it. Only
 * the sender loses quotes, colons and angle brackets, because they have a meaning of their own in
 * an address header; the subject keeps them.
 */
export function invoiceMail(invoice: Invoice, dest: string, settings: InvoiceSettings) {
  const name = nameOfShop(invoice.shop);
  return {
    from: `NoReply_${name.replace(/[:"<>]/g, '')} <${settings.sender}>`,
    dest,
    subject: `Tax Invoice from ${name}`,
    content: invoiceHtml({ ...invoice, shop: { ...invoice.shop, name } }, settings),
  };
}

// Mail programs know neither style sheets nor modern layout, hence the tables and the styles on each element.

const ACCENT = '#EA5832';
const DASHED = 'border-top:1px dashed #999';

function invoiceHtml({ shop, order, bill, suffix }: Invoice, settings: InvoiceSettings): string {
  // One refunded payment is enough: 5 back out of 22 already makes this a refund invoice in
  // heading and text.
  const refunded = refundsOf(bill) > 0;
  // Kept as a rich fragment rather than a string, since plain strings are escaped when they are
  // put into a template and the tables would then show as text.
  const transaction = rich`<table width="100%" cellspacing="0" cellpadding="6" style="font-size:12px"><tr>
      <td>Issued date : ${toDate(order.timenow)?.toLocaleString('en-AU')}</td>
      <td align="right">${placeOf(order)} ${numbersOf(order)}${suffix}</td>
    </tr></table>
    <table width="100%" cellspacing="0" cellpadding="6" style="font-size:14px">${lineRows(bill.item).map(lineRow)}</table>
    <table width="100%" cellspacing="0" cellpadding="6" style="font-size:14px;border:solid #000;border-width:2px 0">${totalRows(bill).map(totalRow)}</table>`;
  return rich`<!doctype html>
<html lang="en">
<head><meta charset="UTF-8"><meta name="viewport" content="width=device-width, initial-scale=1"><title>Tax </title></head>
<body style="margin:0;background:#D6D6D5;font:16px/1.4 sans-serif;text-align:center;color:#222">
<table align="center" cellspacing="0" cellpadding="0" style="width:480px;max-width:100%;background:#fff;text-align:center;overflow-wrap:anywhere">
  <tr><td background="thead_bg.jpg" style="padding:20px;background-color:#000;color:#fff;font-weight:bold;text-transform:uppercase">Tax Invoice - Servora</td></tr>
  <tr><td style="padding:32px 24px 8px">
    <img src="${settings.checkmarkImage}" alt="Thank you!" width="64">
    <h1 style="margin:8px 0;color:${ACCENT}">${refunded ? 'Refund Grant' : 'Thank you!'}</h1>
    Here's your ${refunded ? 'refund ' : ''}invoice for <b>${shop.name}</b><br>We hope to see you again!
  </td></tr>
  <tr><td style="padding:0 24px 24px;font-size:14px;text-align:left">
    ${heading('Transaction Details')}
    ${transaction}
    ${heading('Merchant Details')}
    <p style="margin:8px 6px 0"><b>${shop.name}</b><br>ABN: ${shop.abn}<br>Contact: ${shop.companynumber || shop.contact}<br>Address: ${shop.address}</p>
  </td></tr>
  <tr><td style="padding:0 24px 24px;font-size:12px;color:#666">
    You're received this email because you made a purchase at <span style="font-weight:600">${shop.name}</span>, which partners with <a href="${settings.webAddress}" style="color:${ACCENT}">SERVORA</a> to provides invoicing and payment processing.<br>
    If you have any questions, contact us at <a href="mailto:${settings.contact}" style="color:inherit">${settings.contact}</a>
  </td></tr>
  <tr><td style="padding:12px;background:#000">
    <table align="center" cellpadding="6" style="color:#fff;font-size:12px;text-align:left"><tr>
      <td><img src="${settings.logoImage}" alt="SERVORA" width="80"></td>
      <td><span style="text-transform:uppercase">Powered By <b>SERVORA</b></span><br>Integrated POS system</td>
    </tr></table>
  </td></tr>
</table>
</body>
</html>`.html;
}

/** Only a table or a dine-in number is named, never the order's type. */
function placeOf({ detail: { dineinno, tableName, tableno } }: InvoicedOrder) {
  // The empty `orderinfo` keeps the order's type out of the label. A dine-in number goes before
  // the table: number 3 at table 7 reads "Dine-in 3".
  return placeLabel({ orderinfo: {}, detail: { dineinno, tableName, tableno } }, { numberFirst: true, anyType: true });
}

/**
 * Several orders are shortened to the first and the last in the array's own order: 1021, 1022 and
 * 1025 become "#1021 ~ #1025".
 */
function numbersOf({ ordernoArr, orderinfo }: InvoicedOrder) {
  const [first, ...later] = ordernoArr?.length ? ordernoArr : [orderinfo.orderno ?? ''];
  return later.length ? `#${first} ~ #${later.at(-1)}` : `#${first}`;
}

const heading = (text: string) =>
  rich`<h2 style="margin:28px 0 0;padding:6px;border-bottom:1px dashed #999;font-size:14px;text-transform:uppercase">${text}</h2>`;

/**
 * The first line has no rule above it, as the index is 0. A line without a number keeps its empty
 * first cell, so the columns stay aligned.
 */
function lineRow({ number, name, notes, quantity, price, optionPrices }: LineRow, index: number) {
  const rule = index ? DASHED : '';
  const badge = number ? rich`<div style="width:20px;background:#D9D9D9;line-height:20px;text-align:center">${number}</div>` : '';
  // Notes can outnumber prices through adjustments, and prices can outnumber notes through hidden
  // options. Going by the longer list loses neither: one note and three prices make three rows,
  // the last two with a price alone.
  const longer = notes.length > optionPrices.length ? notes : optionPrices;
  return rich`
      <tr valign="top">
        <td width="20" style="${rule}">${badge}</td>
        <td style="${rule}">${name}</td>
        <td style="white-space:nowrap;${rule}"> X ${quantity}</td>
        <td align="right" style="white-space:nowrap;${rule}">${price}</td>
      </tr>${longer.map((_, at) => optionRow(notes[at], optionPrices[at]))}`;
}

/** A row of its own keeps the price beside a name that takes two lines. */
function optionRow(note = '', price = '') {
  const small = 'padding:0 6px 4px;font-size:12px;color:#666';
  return rich`
      <tr valign="top">
        <td style="padding:0"></td>
        <td colspan="2" style="${small}">${note}</td>
        <td align="right" style="white-space:nowrap;${small}">${price}</td>
      </tr>`;
}

/**
 * The corner sign marks a refund or change as belonging to the payment above, and the grey band is
 * for the total alone.
 */
function totalRow({ label, amount, kind }: TotalRow) {
  return rich`
      <tr style="${kind === 'total' ? 'background:#D9D9D9;font-weight:bold' : ''}">
        <td>${kind === 'part' ? '└ ' : ''}${label}</td>
        <td align="right" style="white-space:nowrap">${amount}</td>
      </tr>`;
}
