/*
 * Lets a payment or reversal wait until somebody presses a key for it. The payment server of a
 * project puts each request into one shared map, together with the function that settles its
 * promise. A key press or the till's own abort then finds the request and settles it, mostly
 * through `end`. The answers for approved requests, with receipts, are made up at the end.
 */
import { amountText } from '#records';
import { declined, type TerminalAnswer, type TerminalOutcome, type TerminalRequest } from '#records/terminal';
import { invalid } from '../errors';
import type { PaymentServer } from '../functions/outside';
import { authorised } from './bank';

/** A payment or reversal that waits for somebody at the terminal. */
export interface Waiting {
  id: number;
  project: string;
  time: Date;
  request: TerminalRequest['SaleToPOIRequest'];
  /** The card is in, so the till can no longer call it off. */
  isLate?: boolean;
}

export const terminalKeys = ['approve', 'decline', 'late', 'noResult', 'incomplete', 'never'] as const;
export type TerminalKey = (typeof terminalKeys)[number];

/** The card terminals of the local cloud. Each request stays open until the control page, or a test, answers it. */
export class Terminals {
  /**
   * Holds what is still unanswered, for all projects, in the order of arrival. Keys are compared
   * as objects, so `end` needs the very object that `waiting` returned.
   */
  private readonly open = new Map<Waiting, (outcome: TerminalOutcome) => void>();
  private nextId = 1;

  serverOf(project: string): PaymentServer {
    return {
      // An abort is answered at once, while anything else stays open until a key is pressed.
      terminal: async ({ SaleToPOIRequest: request }) =>
        request.AbortRequest ? this.abort(project, request) : this.present(project, request),
      refund: async (payment, { reference }) => authorised(payment + reference).pspReference,
    };
  }

  waiting(project: string) {
    return [...this.open.keys()].filter(one => one.project === project);
  }

  /**
   * Searches only the given project, so another project's id is refused like one already answered.
   * The reason matters only to `decline`.
   */
  press(project: string, id: number, key: TerminalKey, reason = 'Insufficient funds') {
    const waiting = this.waiting(project).find(one => one.id === id);
    if (!waiting) throw invalid('The terminal no longer shows that request.');
    switch (key) {
      case 'approve':
        return this.end(waiting, approval(waiting));
      case 'incomplete':
        // Approved like any other, but without the receipts.
        return this.end(waiting, { ...approval(waiting), PaymentReceipt: undefined });
      case 'decline':
        return this.end(waiting, declined(reason));
      case 'noResult':
        // Answers with an outcome that says neither success nor refusal.
        return this.end(waiting, {});
      case 'late':
        // Answers nothing yet: the request stays on the terminal for another key, but an abort no
        // longer ends it.
        return void (waiting.isLate = true);
      case 'never':
        // Forgets the request without settling its promise, so the caller gets no answer at all.
        return void this.open.delete(waiting);
    }
  }

  private present(project: string, request: Waiting['request']) {
    return new Promise<TerminalAnswer>(answer => {
      // Whatever is not a payment is answered as a reversal.
      const kind = request.PaymentRequest ? 'PaymentResponse' : 'ReversalResponse';
      this.open.set({ id: this.nextId++, project, time: new Date(), request }, outcome =>
        answer({ SaleToPOIResponse: { [kind]: outcome } }),
      );
    });
  }

  /**
   * Gives the same empty answer whether or not it found the request. That the payment was called
   * off shows only in the payment's own answer.
   */
  private abort(project: string, { AbortRequest }: Waiting['request']): TerminalAnswer {
    const { SaleID, ServiceID } = AbortRequest?.MessageReference ?? {};
    const meant = this.waiting(project).find(
      ({ request: { MessageHeader: header } }) => header.SaleID === SaleID && header.ServiceID === ServiceID,
    );
    if (meant && !meant.isLate) this.end(meant, declined('Cancelled by the till'));
    return {};
  }

  /**
   * Once a request has been removed, ending it again does nothing.
   */
  private end(waiting: Waiting, outcome: TerminalOutcome) {
    this.open.get(waiting)?.(outcome);
    this.open.delete(waiting);
  }
}

function approval({ id, time, request: { MessageHeader, PaymentRequest } }: Waiting): TerminalOutcome {
  // A reversal has no amount: its receipt then leaves out the total and gives the type as VOID.
  const amount = PaymentRequest?.PaymentTransaction.AmountsReq.RequestedAmount;
  const { pspReference } = authorised(`${MessageHeader.ServiceID}/${time.getTime()}`);
  const MaskedPan = '411111 **** 1234';
  const receipt = (copy: string) => {
    const lines: Record<string, string>[] = [
      { key: 'header1' },
      { key: 'copy', name: copy },
      { key: 'filler' },
      { key: 'pan', name: 'Card', value: MaskedPan },
      { key: 'txType', name: 'Type', value: PaymentRequest ? 'GOODS_SERVICES' : 'VOID' },
      ...(amount ? [{ key: 'totalAmount', name: 'TOTAL', value: `$ ${amountText(amount)}` }] : []),
      { key: 'approved', name: 'APPROVED' },
    ];
    // Values are encoded here and the whole line once more below, so a reader must decode twice:
    // `MERCHANT COPY` becomes `name=MERCHANT%20COPY`, then `name%3DMERCHANT%2520COPY`.
    const encoded = (line: Record<string, string>) => Object.entries(line).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
    return { OutputContent: { OutputText: lines.map(line => ({ Text: encodeURIComponent(encoded(line).join('&')) })) } };
  };
  // The details of sale, card and amount are added for payments only.
  return {
    Response: { Result: 'Success' },
    POIData: { POITransactionID: { TransactionID: `${id}.${pspReference}`, TimeStamp: new Date().toISOString() } },
    PaymentReceipt: [receipt('MERCHANT COPY'), receipt('CARDHOLDER COPY')],
    ...(PaymentRequest && {
      SaleData: { SaleReferenceID: PaymentRequest.SaleData.SaleReferenceID },
      PaymentResult: {
        AcquirerTransactionID: pspReference.slice(0, 6),
        AmountsResp: { AuthorizedAmount: amount },
        PaymentInstrumentData: { CardData: { PaymentBrand: 'visa', MaskedPan } },
        PaymentAcquirerData: { AcquirerPOIID: MessageHeader.POIID ?? '' },
      },
    }),
  };
}
