/*
 * Asks which report is wanted, requests it from the card terminal and prints the answer. The
 * period comes from the page's date choice and the printers from its shop choice. Both a
 * terminal's answer and the refusal for other terminals end in reportCallback, which either shows
 * an alert or prints a slip.
 */
import { inject, Injector } from '@angular/core';
import { GlobalVarService } from '#app';
import { TyroService } from '#ordering/cart/eftpos';
import type { Held } from '#platform';
import type { ReconciliationReport, ReconciliationRequest } from '#platform/payments';
import { askOnce, fetchedService, Messages } from '#ui';
import { dateText } from '#ui/date-text';
import type { DateChoice } from './date-choice';
import { monthOf, weekOf } from './rules/dates';
import { slipOf } from './rules/terminal-report';
import type { ShopChoice } from './shop-choice';

/** Prints what the card terminal reports of the period on show. */
export class TerminalReports {
  private readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);
  private readonly injector = inject(Injector);
  readonly eftPOSfunc = inject(TyroService);

  constructor(
    private readonly held: Held,
    private readonly shops: ShopChoice,
    private readonly dates: DateChoice,
  ) {}

  async getMarchantReport() {
    const { targetDate, viewtype, day, startDay } = this.dates;
    // All three periods are worked out and the view picks one. Only its start is kept: a month
    // that starts on 1 May 2024 is requested as '20240501'.
    const { start } = { daily: day, weekly: weekOf(targetDate, startDay), monthly: monthOf(targetDate) }[viewtype];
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
    const request = await askOnce(this.held, 'report option', () => this.messages.sheet({ header: 'Report Option', buttons }));
    // Closing the sheet without a choice ends here, before the terminal is asked.
    if (!request) return;
    // The terminal answers through a callback, so this method finishes before the slip is printed.
    // For any other terminal a failure is made up in the same shape, and takes the same way to the
    // alert.
    if (this.gv.eftPOS === 'tyro') this.eftPOSfunc.iclient.reconciliationReport(request, answer => void this.reportCallback(answer));
    else await this.reportCallback({ ...request, result: 'failure', error: 'This terminal has no reconciliation reports.' });
  }

  async reportCallback(answer: ReconciliationReport) {
    if (answer.result === 'failure') {
      const message =
        'This message is displayed when report older than 7 days is accessed or if report cannot be received from the eftPOS.';
      // Does not wait for the alert to be closed. A tap beside it leaves it open.
      return void this.messages.alert({ header: 'Receiving Failure', subHeader: answer.error, message, backdropDismiss: false });
    }
    const { title, body } = slipOf(answer);
    this.messages.toast('Printing..', { duration: 2500 });
    // Loaded on demand, so the printing code is fetched only once there is a slip to print.
    const loading = import('#printing').then(m => m.PrinterService);
    const printfunc = await fetchedService(this.injector, loading, "The terminal's report was not printed.");
    // Without the service nothing is printed. The printers are read only now, after the answer has
    // come.
    printfunc?.printMessageOnReceipt(this.shops.printer_setting, title, body);
  }
}
