// Paper, mail and files. Each takes the report as it is on show at that moment, and does nothing while there is none.
import { pause } from '#platform';
import type { ReconciliationReport, ReconciliationRequest } from '#platform/payments';
import { type ReportLayout, shopPath } from '#records';
import { askOnce, fetchedService, popover, tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { monthOf, weekOf } from './rules/dates';
import { generateExcelData, type Heading, printout, reportMail } from './rules/documents';
import { layoutChanges, layoutOf } from './rules/layout';
import { customSections, fixedSections, type PrintedSection } from './rules/sections';
import { slipOf } from './rules/terminal-report';
import type { SaleresultPage } from './saleresult.page';

const BETWEEN_COPIES_MS = 600;
const MAIL_PAUSE_MS = 1500;

const layoutPopover = popover(() => import('./printreport/printreport.page').then(m => m.PrintreportPage), {
  cssClass: 'wider',
  backdropDismiss: false,
});

const headingOf = ({ shop, hasReport, viewtype, day, date, dateArr, remarks }: SaleresultPage): Heading | undefined =>
  shop && hasReport ? { shopdata: shop.shopdata, viewtype, day, date, dateArr, remarks } : undefined;

// Paper

export async function print(page: SaleresultPage) {
  const buttons = [
    { text: 'Print with Top Sales', value: () => page.doPrint(false) },
    { text: 'Print without Top Sales', value: () => page.doPrint(true) },
    ...(page.gv.eftPOS ? [{ text: 'Print EFTPOS Report', icon: 'journal-outline', value: () => page.getMarchantReport() }] : []),
  ];
  const chosen = await askOnce(page.held, 'print option', () => page.messages.sheet({ header: 'Print Option', buttons }));
  await chosen?.();
}

export const doPrint = (page: SaleresultPage, withoutTopSales: boolean) => printCopies(page, fixedSections(page.figures, withoutTopSales));

export const doPrintNew = (page: SaleresultPage, layout: ReportLayout) =>
  printCopies(page, customSections(page.report, layout, page.viewtype === 'daily'), page.gv.user?.name || 'No Name');

/** One on every receipt printer, also when the page is left meanwhile. */
async function printCopies(page: SaleresultPage, sections: PrintedSection[], closeStaff?: string) {
  const heading = headingOf(page);
  if (!heading) return;
  const receiptPrinters = page.printer_setting.filter(printer => printer.receipt);
  const loading = import('#printing').then(m => m.PrintTransport);
  const transport = await fetchedService(page.injector, loading, 'The report was not printed.');
  if (!transport) return;
  const printers = receiptPrinters.filter(printer => transport.drives(printer));
  if (!printers.length) page.errormsg('print');
  await Promise.all(
    printers.map(async (printer, turn) => {
      await pause(turn * BETWEEN_COPIES_MS);
      await transport.print(printer, job => printout(job, heading, sections, new Date(), closeStaff));
    }),
  );
}

export async function openPrintReport(page: SaleresultPage, event?: Event) {
  const { shop, db, held, viewtype } = page;
  if (!shop) return;
  const path = shopPath(shop.shopval);
  // Another device may have changed the layout since this page read the shop.
  const stored = (await held.latest('layout', db.current(path)).catch(() => undefined)) ?? { ...shop.shopdata };
  const inputs = { shopkey: shop.shopval, viewtype, stored, ...layoutOf(stored) };
  const { data: layout, role } = await page.dialogs.open(held, layoutPopover, inputs, { event });
  if (!layout) return;
  Object.assign(shop.shopdata, layout);
  await Promise.all([
    role === 'doPrint' && page.doPrintNew(layout),
    db.update(path, layoutChanges(stored, layout)).catch(error => tellFailure(page.messages, 'The layout was not saved.', error)),
  ]);
}

// The card terminal's own reports

export async function getMarchantReport(page: SaleresultPage) {
  const { targetDate, viewtype } = page;
  const { start } = { daily: page.day, weekly: weekOf(targetDate, page.startDay), monthly: monthOf(targetDate) }[viewtype];
  const terminalBusinessDay = dateText(start, 'yyyyMMdd');
  const offer = (text: string, icon: string, type: ReconciliationRequest['type'], format: ReconciliationRequest['format']) => ({
    text,
    icon,
    value: { terminalBusinessDay, type, format },
  });
  const buttons = [
    offer('Print Summary', 'receipt-outline', 'summary', 'txt'),
    offer('Print Detail Sales', 'reader-outline', 'detail', 'txt'),
    offer('Card Summary (XML)', 'document-outline', 'summary', 'xml'),
    offer('Sales Summary (XML)', 'document-outline', 'detail', 'xml'),
  ];
  const request = await askOnce(page.held, 'report option', () => page.messages.sheet({ header: 'Report Option', buttons }));
  if (!request) return;
  if (page.gv.eftPOS === 'tyro') page.eftPOSfunc.iclient.reconciliationReport(request, answer => void page.reportCallback(answer));
  else await page.reportCallback({ ...request, result: 'failure', error: 'This terminal has no reconciliation reports.' });
}

export async function reportCallback(page: SaleresultPage, answer: ReconciliationReport) {
  if (answer.result === 'failure') {
    const message = 'This message is displayed when report older than 7 days is accessed or if report cannot be received from the eftPOS.';
    return void page.messages.alert({ header: 'Receiving Failure', subHeader: answer.error, message, backdropDismiss: false });
  }
  const { title, body } = slipOf(answer);
  page.presentToast('Printing..');
  const loading = import('#printing').then(m => m.PrinterService);
  const printfunc = await fetchedService(page.injector, loading, "The terminal's report was not printed.");
  printfunc?.printMessageOnReceipt(page.printer_setting, title, body);
}

// Mail and file

export async function emailreport(page: SaleresultPage, dest: string) {
  const heading = headingOf(page);
  if (!heading || page.sendingemail) return;
  page.sendingemail = true;
  page.held.after('mail', MAIL_PAUSE_MS, () => (page.sendingemail = false));
  const { subject, content } = reportMail(heading, page.figures);
  const loading = import('#ordering/cart/email').then(m => m.EmailService);
  const emailFunc = await fetchedService(page.injector, loading, 'The report was not sent.');
  const failure = 'Fail to send. Please check the email on [SHOP INFO > EDIT].';
  await emailFunc?.emailsend(page.shop!.shopval, dest, subject, content, null, failure);
}

export async function downloadAsExcelFile(page: SaleresultPage) {
  if (!page.hasReport) return;
  const records = generateExcelData(page.figures, page.display);
  if (!records.length) return page.presentToast('Nothing was sold in this period.');
  await page.excelGenFunc
    .exportToCSV(records, `${page.shopname}_${page.date}`)
    .catch(error => tellFailure(page.messages, 'The file was not saved.', error));
}
