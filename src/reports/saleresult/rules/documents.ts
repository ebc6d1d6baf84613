// A report as a printout, a mail and the records of a file.
import type { PrintJob } from '#printing';
import { roundToCent, type SalesFigures, type Shop } from '#records';
import { inertText } from '#records/csv';
import { orderBy, rich } from '#ui';
import type { SalesDisplay } from '../screen/item-sales.component';
import type { DateTexts, DateRange, ViewType } from './dates';
import { fixedSections, type PrintedSection, timeText } from './sections';

/** Whose report it is, and of when. */
export interface Heading extends DateTexts {
  shopdata: Shop;
  viewtype: ViewType;
  /**
   * Read for a daily report only. Its `end` is the first moment that no longer belongs to the day.
   */
  day: DateRange;
  /** What is wrong with the figures. */
  remarks: string[];
}

const reportNames: Record<ViewType, string> = { daily: 'Daily Report', weekly: 'Weekly Report', monthly: 'Monthly Report' };
const printedTitles: Record<ViewType, string> = { daily: 'D-Report', weekly: 'W-Report', monthly: 'M-Report' };

/**
 * Each line brings its own line break, so a missing one leaves no gap. `shopabn` is used only when
 * `abn` is empty.
 */
const print_topinfo = ({ name, abn, shopabn, contact, address }: Shop) =>
  [name, abn || shopabn, contact, address].map(line => (line ? `${line}\n` : '')).join('');

function periodLines({ viewtype, day, date, dateArr }: Heading) {
  // One millisecond is taken off because the end is exclusive: a day that runs until 04:00 ends
  // within the minute of 03:59.
  if (viewtype === 'daily') return [`From: ${timeText(day.start)}`, `To: ${timeText(new Date(day.end.getTime() - 1))}`];
  // Only a week fills `dateArr`. A month falls through to its text, such as "1 ~ 31 Mar 2024".
  return dateArr.start && dateArr.end ? [`From: ${dateArr.start}`, `To: ${dateArr.end}`] : [`Report Period: ${date}`];
}

/** Only the shop's own layout names its `closeStaff`. */
export function printout(job: PrintJob, heading: Heading, sections: PrintedSection[], now: Date, closeStaff?: string) {
  // The job keeps its settings from call to call: the heading stays centred until `align('left')`,
  // and each `bold()` needs its `bold(false)`.
  job.codepage().align('center').line(print_topinfo(heading.shopdata));
  job.bold().size('large').line(printedTitles[heading.viewtype]).size('normal').bold(false);
  if (closeStaff && job.usb) job.line();
  for (const line of periodLines(heading)) job.line(line);
  if (closeStaff) job.line(`Close Staff: ${closeStaff}`);
  job.line().align('left');
  for (const remark of heading.remarks) job.line(`* ${remark}`);
  job.rule().line();

  for (const section of sections) {
    job.bold().line(`*** ${section.heading} ***`).bold(false);
    for (const { left, right, only } of section.rows) {
      // A row without `only` is printed everywhere. One marked 'usb' is skipped on other printers,
      // and one with any other mark is skipped on USB.
      if (only && job.usb !== (only === 'usb')) continue;
      // Only undefined makes a single line; an empty `right` still prints as two columns.
      if (right === undefined) job.line(left);
      else job.columns(left, right);
    }
    job.rule().line();
  }
  job
    .align('center')
    .line(`\n\n\nPrint report time : ${timeText(now)}\n\n`)
    .bold(false)
    .end(3);
}

/** Mail programs know no style sheets, so each element has its own style. */
export function reportMail(heading: Heading, figures: SalesFigures) {
  const { shopdata, viewtype, date, remarks } = heading;
  const cell = 'padding:8px 0;border-top:1px solid #dcdcd8';
  // Inside this function `heading` is the section's own and hides the parameter. `only` is not
  // looked at, as a mail has no printer to choose rows for.
  const tables = fixedSections(figures, true).map(
    ({ heading, rows }) =>
      rich`<h3 style="margin:24px 0 8px">${heading}</h3><table style="width:100%;border-collapse:collapse">${rows.map(
        ({ left, right }) => rich`<tr><td style="${cell}">${left}</td><td align="right" style="${cell}">${right}</td></tr>`,
      )}</table>`,
  );
  // The shop's lines and the period come from the same helpers as the printout, so both name them
  // alike.
  const content = rich`<div style="max-width:480px;margin:auto;font-family:sans-serif;color:#222428">
    <h2>${reportNames[viewtype]}</h2><p>${print_topinfo(shopdata)}</p><p>${periodLines(heading).join('\n')}</p>
    ${remarks.map(remark => rich`<p style="font-weight:bold">${remark}</p>`)}${tables}</div>`;
  // The date text tells apart mails of one kind, as in "Weekly Report Second Mon 4 Mar 2024 ~ Sun
  // 10 Mar 2024". A shop without a name adds nothing, rather than the word "undefined".
  return { subject: `${reportNames[viewtype]} ${shopdata.name ?? ''} ${date}`, content: content.html };
}

/** The items sold, in the order that they have on the screen. */
export const generateExcelData = ({ moneyData }: SalesFigures, { listup, ordering }: Pick<SalesDisplay, 'listup' | 'ordering'>) =>
  orderBy(moneyData.data, listup, ordering).map(({ menuname, category, total, count, ratio }) => ({
    menuname: inertText(menuname ?? ''),
    category: inertText(category ?? ''),
    total: roundToCent(total),
    count,
    ratio: roundToCent(ratio || 0),
  }));
