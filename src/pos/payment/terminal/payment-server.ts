import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, environment, FailureLog, pause } from '#platform';
import {
  type MadeRefund,
  type RefundRequest,
  refundPath,
  type RequestStatus,
  type Taking,
  TERMINAL_PATH,
  type TerminalAnswer,
  type TerminalRequest,
} from '#records/terminal';
import { abortRequest, type Terminal } from './messages';

/** After a lost connection: how often, and how far apart, the functions are asked what the terminal said. */
const INQUIRIES = { times: 100, apartMs: 2000 };

/** The way to the platform's terminals and online refunds. It leads through a function, which holds the server's key. */
@Injectable({ providedIn: 'root' })
export class PaymentServer {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly failures = inject(FailureLog);

  get terminal(): Terminal {
    const { mode, detail } = this.gv.EFTPOSDATA;
    const own = mode === 'servora' ? detail : null;
    return { SaleID: own?.storeName ?? null, POIID: own?.defaultDeviceID ?? null };
  }

  /**
   * Sends a payment or a reversal, once. If the line drops while the terminal has it, or a proxy gives up, the answer is fetched from the functions.
   * Without an answer, nobody here knows whether money has moved.
   */
  async send(shopkey: string, request: TerminalRequest, taking?: Taking): Promise<TerminalAnswer | undefined> {
    try {
      const answer = await this.post<TerminalAnswer>(shopkey, TERMINAL_PATH, { ...request, taking });
      return answer && typeof answer === 'object' ? answer : undefined;
    } catch (error) {
      console.warn('The terminal gave no answer.', error);
      return this.answerTo(shopkey, request.SaleToPOIRequest.MessageHeader.ServiceID).catch(() => undefined);
    }
  }

  /** Waits for the answer to an earlier request. Nothing when it never arrived, or stays open; fails when the functions are away. */
  async answerTo(shopkey: string, serviceId: string): Promise<TerminalAnswer | undefined> {
    for (let asked = 0; asked < INQUIRIES.times; asked++) {
      const status = await this.functions.call<RequestStatus>('terminalRequestStatus', { shopkey, serviceId });
      if (!status || status.answer) return status?.answer ?? undefined;
      await pause(INQUIRIES.apartMs);
    }
    return undefined;
  }

  /** Only asks. Whether the purchase has ended is told by its own answer. */
  abort(shopkey: string, purchase: TerminalRequest) {
    this.post(shopkey, TERMINAL_PATH, abortRequest(purchase)).catch(error => console.warn('The purchase was not called off.', error));
  }

  /** Repeated with the same `reference`, it gives back nothing more. */
  async refund(shopkey: string, payment: string, request: RefundRequest) {
    if (!(await this.post(shopkey, refundPath(payment), request))) throw new Error('The payment server gave no answer.');
  }

  /** What has gone back of a payment, through whichever till. */
  refundsOf(shopkey: string, payment: string) {
    return this.functions.call<MadeRefund[]>('paymentRefunds', { shopkey, payment });
  }

  logMissingResult(details: object) {
    void this.failures.record('eftError', { shopname: this.terminal.SaleID ?? 'NOSTORE', ...details });
  }

  private post<T>(shopkey: string, path: string, body: object) {
    return this.functions.post<T>(`${environment.payments.paymentServer}/${shopkey}${path}`, body);
  }
}
