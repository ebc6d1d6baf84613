import type { PrintJob } from '../commands/print-job';
import { ORDER_CODE_MESSAGE, type Text } from '../printables';
import { issued } from './texts';

interface QrSlip {
  shopname: Text;
  link?: string | null;
}

/** The four digits with which the guests of a table may order. */
export function orderCodeSlip(job: PrintJob, { shopname, link, tableno, code }: QrSlip & { tableno: Text; code: Text }, now: Date) {
  const table = `Table: ${tableno ?? ''}`;
  heading(job, shopname, now).bold();
  if (job.usb) job.line(table).rule().line().size('large').align('center').line('ORDER CODE\n');
  else {
    job.columns(table).bold(false).rule().line();
    if (link) job.align('center').qrcode(link).line('\n');
    job.bold().align('center').line('ORDER CODE').size('large');
  }
  job.line(code).align('left').size('normal').rule();
  job.line(job.printer.customqrmsg || ORDER_CODE_MESSAGE);
  if (job.usb) job.line('\n');
  job.end(3);
}

export function tableQrSlip(
  job: PrintJob,
  { shopname, link, tableno, tableName }: QrSlip & { tableno: Text; tableName?: Text },
  now: Date,
) {
  heading(job, `Table Order QR\n${shopname ?? ''}`, now)
    .rule()
    .line();
  if (job.usb) return noCodeOverUsb(job);
  invitation(job, 'Scan QR code to make an order', link);
  job.line(`\n${tableName ? `${tableName}\n` : ''}Table.${tableno ?? ''}`);
  job.align('left').rule().align('center').line(link).end(3);
}

/** Staff scan it to clock in and out. */
export function rosterQrSlip(job: PrintJob, { shopname, link }: QrSlip, now: Date) {
  heading(job, `Roster QR\n${shopname ?? ''}`, now)
    .rule()
    .line();
  if (job.usb) return noCodeOverUsb(job);
  invitation(job, 'Scan to Start / Finish Work', link);
  job.align('left').rule().end(3);
}

function heading(job: PrintJob, title: Text, now: Date) {
  job.codepage().align('center').bold();
  job.size(job.usb ? 'normal' : 'tall').line(title);
  return job.size('normal').line().align('left').bold(false).line(issued(now));
}

function invitation(job: PrintJob, text: string, link?: string | null) {
  job.bold().align('center').line(text);
  if (link) job.qrcode(link);
}

function noCodeOverUsb(job: PrintJob) {
  job.bold().line("USB Printer doesn't support QR print.").line('please try again with ip print.').rule().line().end(3);
}
