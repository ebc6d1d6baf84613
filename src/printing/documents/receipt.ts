import { type BillAdjust, isOptionShown, moneyText, type PaidEntry, referenceOf } from '#records';
import type { PrintJob } from '../commands/print-job';
import type { PrintedBill, PrintedLine, Receipt, Text } from '../printables';
import { signedDollars } from './texts';

/** The tax invoice of a bill. */
export function receipt(job: PrintJob, content: Receipt) {
  heading(job, content);
  soldLines(job, content.bill.item ?? []);
  job.rule().line();
  totals(job, content.bill);
  payments(job, content);
  foot(job, content);
}

export function shopHeading(job: PrintJob, shopname: Text) {
  job.codepage().align('center');
  if (job.usb) job.line(shopname);
  else job.bold().size('tall').line(shopname).bold(false).size('normal');
}

function heading(job: PrintJob, { shopname, topBlock, header, placeLine, orderNumbers, dateLine }: Receipt) {
  shopHeading(job, shopname);
  job.line(topBlock).line('TAX INVOICE \n').size('large').bold(job.usb);
  if (header) job.line(`${header}\n`);
  job.line(placeLine).line(orderNumbers).size('normal').bold(false).align('left').line(dateLine);
}

/** `totalsOnly`: a line's amount includes its options, which then show none. */
export function soldLines(job: PrintJob, lines: PrintedLine[], totalsOnly = !!job.printer.showPriceSimple, shows = isOptionShown) {
  let number = 0;
  for (const { menuname, quantity, menuprice, total, printSeparateItem, extra, adjust } of lines) {
    const lead = printSeparateItem ? '   ' : `${++number}] `;
    const amount = Number(totalsOnly ? total : Number(menuprice) * quantity);
    job.columns(`${lead}${menuname} x${quantity}`, moneyText(amount));
    for (const option of (extra ?? []).filter(shows)) {
      const price = totalsOnly ? 0 : Number(option.price);
      job.columns(`   ${option.title ?? ''} - ${option.name ?? ''}`, price ? signedDollars(price * quantity) : '');
    }
    for (const { name, amount } of adjust ?? []) job.columns(`   ${name}`, amount ? signedDollars(amount, '') : '');
  }
}

function totals(job: PrintJob, bill: PrintedBill) {
  const adjustments = bill.adjusttotal ?? [];
  const print = (adjustment: BillAdjust) => job.columns(adjustmentLabel(adjustment), signedDollars(adjustment.amount));
  job.columns('Subtotal', moneyText(bill.subtotal));
  adjustments.filter(({ inherit }) => inherit === 'yes').forEach(print);
  if (bill.carryout) job.columns('Pay at other bill', `-${moneyText(bill.carryout)}`);
  if (bill.splitby) job.columns('Split By', `${bill.splitby} person`);
  adjustments.filter(({ inherit }) => inherit !== 'yes').forEach(print);

  let tips = 0;
  for (const { type, received, refunded } of (bill.paid ?? []).filter(entry => entry.tip)) {
    job.columns(`${type} Tip`, `+${moneyText(received)}`);
    if (refunded) job.columns(`${type} Tip Refunded`, `-${moneyText(refunded)}`);
    tips += Number(received) - Number(refunded ?? 0);
  }

  const total = Number(bill.total);
  job.bold().columns('Total', moneyText(total + tips));
  if (bill.rounding) job.columns('Rounding', signedDollars(bill.rounding));
  job.columns('*GST included', moneyText(Math.max(total, 0) / 11));
}

/** "Surcharge (Weekend 10%)", "Discount (Member $5)" */
function adjustmentLabel({ name, type, rate, amount }: BillAdjust): string {
  const size = Math.abs(Number(rate)) || '';
  const label = name === 'Processing fee' ? name : `${name} ${type === '$' ? '$' : ''}${size}${type === '%' && size ? '%' : ''}`;
  return `${amount > 0 ? 'Surcharge' : label.includes('efund') ? 'Refund' : 'Discount'} (${label})`;
}

function payments(job: PrintJob, { bill: { paid }, header, terminalReceipts, terminalReceipt }: Receipt) {
  if (terminalReceipts && terminalReceipt) job.rule().line().line(terminalReceipt);
  if (!paid) return;
  job.rule().line();
  paid.forEach((entry, position) => {
    const copy = terminalReceipts && !terminalReceipt && terminalCopy(entry, paid[position - 1], header === '[REFUNDED]');
    if (copy) job.line(copy).rule().line();
    tender(job, entry);
  });
}

/** A payment and its tip are two entries of one transaction, whose copy prints once. */
function terminalCopy({ payResponse, refundResponse }: PaidEntry, before: PaidEntry | undefined, refunded: boolean) {
  if (!payResponse || (before?.payResponse && referenceOf(before) === referenceOf({ payResponse }))) return null;
  return ((refunded && refundResponse) || payResponse).customerReceipt;
}

function tender(job: PrintJob, { type, tip, received, refunded, change }: PaidEntry) {
  job.columns(tip ? `*${type} Tip` : type, moneyText(received));
  if (refunded) job.columns(`${type}${tip && !job.usb ? ' Tip' : ''} Refunded`, `-${moneyText(Math.min(refunded, received))}`);
  if (change) job.columns('Change', moneyText(change));
}

function foot(job: PrintJob, { customerName, clerkName, shortno }: Receipt) {
  job.bold(false);
  if (customerName && customerName !== 'Table Order') job.size('large').line(`Name : ${customerName}\n`).size('normal');
  if (job.printer.printclerk) job.line(`\nClerk : ${clerkName || 'Unknown'}\n`);
  closingMessage(job);
  if (shortno) job.align('left').size('large').line(`ORDER NO: ${shortno}`);
  job.end(4);
}

export function closingMessage(job: PrintJob) {
  job.bold(false).align('center');
  if (job.printer.lastmsg) job.line(`\n\n${job.printer.lastmsg}`);
}
