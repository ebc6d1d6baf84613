import type { PrintJob } from '../commands/print-job';
import type { Text } from '../printables';
import { issued } from './texts';

/** The number by which a takeaway customer is called. */
export function orderNumberSlip(job: PrintJob, { number, shopname, title }: { number: Text; shopname: Text; title?: Text }, now: Date) {
  job.codepage().align('center').bold();
  if (title) job.underline().line(`${title}\n\n`).underline(false);
  job.size(job.usb ? 'large' : 'sixfold').line(number);
  job.bold(!job.usb).size('normal').line('\n').line(shopname).line(issued(now)).end(4);
}

export function messageSlip(job: PrintJob, { title, body, beep }: { title: Text; body: Text; beep: boolean }) {
  if (beep) job.buzzer();
  job.codepage().align('center').bold().size('large').line(title);
  job.align('left').bold(false).size('normal');
  job.line(`\n${body ?? ''}`).end(4);
}

/** "Pulse" without its two lengths: the printer takes them from the bytes that follow. */
const BARE_PULSE = [27, 112, 0];

export function drawerPulse(job: PrintJob) {
  if (job.usb) job.raw(BARE_PULSE).line();
  else (job.printer.olddrawer ? job.raw(BARE_PULSE) : job.pulse()).align('center');
}
