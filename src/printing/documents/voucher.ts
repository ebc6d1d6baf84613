import { toDate } from '#records';
import { loadPicture, type Picture } from '../commands/picture';
import type { PrintJob } from '../commands/print-job';
import { blanks, wrapped } from '../line-layout';
import type { PrintedVoucher } from '../printables';
import { calendarDay, dateAndTime } from './texts';

const STARS = '*'.repeat(47);
const GAP = blanks(10);
const TERMS = [
  'Only one voucher can be used per transaction.',
  'It cannot be redeemed for cash.',
  'It will expire after a single use, and any remaining balance will not be preserved.',
];

interface VoucherPictures {
  banner?: Picture;
  logo?: Picture;
}

export async function loadVoucherPictures(): Promise<VoucherPictures> {
  const [banner, logo] = await Promise.all([
    loadPicture('assets/img/voucher_padding.jpg', 400, 104),
    loadPicture('assets/img/logo-footer_padding.jpg', 224, 48),
  ]);
  return { banner, logo };
}

export function voucherSlip(job: PrintJob, voucher: PrintedVoucher, { banner, logo }: VoucherPictures, now: Date) {
  job.codepage().bold().size('large').align('center').line(voucher.shopname).size('normal').line('\n');
  if (voucher.printCount)
    job
      .bold(false)
      .align('left')
      .line(`Printed ${voucher.printCount}: ${dateAndTime(now)}`);
  value(job, voucher, banner);
  validity(job, voucher);
  terms(job);
  job.line(`Thank you for visiting ${voucher.shopname}!`).line();
  if (job.usb) job.line('Powered by SERVORA');
  else if (logo) job.image(logo);
  job.line(Array(5).fill(GAP).join('\n')).cut('full');
}

function value(job: PrintJob, { type, amount, percentage, customText }: PrintedVoucher, banner?: Picture) {
  job.line(STARS);
  if (job.usb) job.line('\n').size('large');
  else job.line(blanks(8)).line(blanks(8)).size('triple').bold();
  job.align('center');
  if (customText) job.line(customText).line(GAP);
  job.line(type === 'fixed' ? `$${amount}` : `${percentage}%`);
  if (job.usb) job.line().line('VOUCHER').size('normal').line('\n').line(STARS).line();
  else (banner ? job.image(banner) : job).line(GAP).size('normal').line(STARS).line(GAP);
}

function validity(job: PrintJob, { expireDate, issuedDate, code, minUsageAmount }: PrintedVoucher) {
  job.line(`Expiry Date: ${day(expireDate)}`).bold(false);
  job.line(`Issued Date: ${day(issuedDate)}`).line();
  if (!job.usb) job.barcode(code, 120).line();
  job.line(code.split('').join(' ')).line();
  if (minUsageAmount) job.line(`Minimum Spend $${minUsageAmount}`).bold().line();
}

function day(time: PrintedVoucher['expireDate']) {
  const date = toDate(time);
  return date ? calendarDay(date) : '';
}

function terms(job: PrintJob) {
  job.line('-'.repeat(47)).line().bold().line('Voucher Terms of Use').bold(false);
  for (const term of TERMS) job.line(wrapped(term, job.linelength));
  job.line();
}
