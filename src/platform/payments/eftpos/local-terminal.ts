/*
 * Acts as an EFTPOS terminal whose answers come from keys pressed on the page. A transaction
 * enters through `begin`, which either refuses it or stores it as `running` and offers keys; a
 * key, a signature or a cancellation then leads to `complete`, which frees the terminal and
 * reports the result. One transaction runs at a time, and only approved ones reach the journal
 * from which reports are made.
 */
import { amountText, moneyText, uuid } from '#records';
import type {
  EftposClient,
  PairingReport,
  PurchaseRequest,
  ReconciliationReport,
  ReconciliationRequest,
  TransactionCallbacks,
  TransactionRequest,
} from './eftpos-client';
import { type Booked, CARD_TYPE, receiptOf, reportOf } from './local-reports';

/** What the terminal shows, and what each of its keys does. */
interface TerminalScreen {
  title: string;
  value: string;
  keys: Record<string, () => void>;
}

/**
 * `cents` is the amount asked for, without tip or surcharge. The object also serves as the
 * transaction's identity, since `complete` compares it by reference.
 */
interface Running extends Booked {
  request: TransactionRequest;
  callbacks: TransactionCallbacks;
}

const TIP_CENTS = 200;
const SURCHARGE_RATE = 0.015;

/** A terminal that somebody answers by hand; left alone, it stays silent. Its journal lasts as long as the page. */
export class LocalTerminal implements EftposClient {
  screen?: TerminalScreen;
  private running?: Running;
  private readonly journal: Booked[] = [];

  press(key: string) {
    const action = this.screen?.keys[key];
    if (!action) throw new Error(`The terminal does not offer "${key}".`);
    // Cleared before the action, because the action may lead to a new screen, for instance when
    // the till starts a purchase as soon as it is paired. Clearing afterwards would wipe that
    // screen.
    this.screen = undefined;
    action();
  }

  pairTerminal(mid: string, tid: string, report: (progress: PairingReport) => void) {
    if (this.running) return report({ status: 'failure', message: 'The terminal is busy.' });
    report({ status: 'inProgress', message: 'Confirm the pairing on the terminal.' });
    this.screen = {
      title: 'Pair with this till?',
      value: `${mid} · ${tid}`,
      keys: {
        // The key goes to the till and is not kept here; `obstacleTo` asks only that a request
        // carries one.
        Pair: () => report({ status: 'success', integrationKey: uuid() }),
        Refuse: () => report({ status: 'failure', message: 'The terminal refused the pairing.' }),
      },
    };
  }

  initiatePurchase(request: PurchaseRequest, callbacks: TransactionCallbacks) {
    // The surcharge is rounded to whole cents: 1250 gives 18.75, so 19 is added and 1269 booked.
    // Without `enableSurcharge` the spread adds no key.
    this.begin('purchase', request, callbacks, running => ({
      'Approve with a tip': () => this.complete(running, 'APPROVED', { tip: TIP_CENTS }),
      ...(request.enableSurcharge && {
        'Approve with a surcharge': () => this.complete(running, 'APPROVED', { surcharge: Math.round(running.cents * SURCHARGE_RATE) }),
      }),
    }));
  }

  initiateRefund(request: TransactionRequest, callbacks: TransactionCallbacks) {
    this.begin('refund', request, callbacks, () => ({}));
  }

  cancelCurrentTransaction() {
    const running = this.running;
    // With nothing running, no question is asked. "NO" leaves the transaction and its screen as
    // they are, and a late "YES" can end only the transaction it was asked about.
    running?.callbacks.questionCallback({ text: 'Are you sure you want to cancel?', options: ['YES', 'NO'] }, option => {
      if (option === 'YES') this.complete(running, 'CANCELLED');
    });
  }

  reconciliationReport(request: ReconciliationRequest, answer: (report: ReconciliationReport) => void) {
    answer(reportOf(this.journal, request, new Date()));
  }

  private begin(
    type: Booked['type'],
    request: TransactionRequest,
    callbacks: TransactionCallbacks,
    furtherKeys: (running: Running) => TerminalScreen['keys'],
  ) {
    // This may be NaN for a malformed amount, but `obstacleTo` turns such a request away before
    // the number is used.
    const cents = Number(request.amount);
    const obstacle = this.obstacleTo(request);
    // A refused request still gets its one completion call. `running` is left alone, so a
    // transaction already under way goes on.
    if (obstacle) {
      callbacks.statusMessageCallback(obstacle);
      return callbacks.transactionCompleteCallback({ result: 'NOT STARTED' });
    }

    const running = (this.running = { type, cents, time: new Date(), request, callbacks });
    callbacks.statusMessageCallback('Tap, insert or swipe the card.');
    this.screen = {
      title: type === 'refund' ? 'Refund' : 'Purchase',
      value: moneyText(cents / 100),
      keys: {
        Approve: () => this.complete(running, 'APPROVED'),
        ...furtherKeys(running),
        'Ask for a signature': () => this.askForSignature(running),
        Decline: () => this.complete(running, 'DECLINED'),
        Cancel: () => this.complete(running, 'CANCELLED'),
        'Lose the connection': () => this.complete(running, 'UNKNOWN'),
      },
    };
  }

  private obstacleTo({ integrationKey, amount }: TransactionRequest) {
    if (this.running) return 'The terminal is busy.';
    if (!integrationKey) return 'The terminal is not paired.';
    // Whole positive cents without a leading zero: "1250" passes, while "0", "012" and "12.50" do
    // not.
    return /^[1-9]\d*$/.test(amount) ? undefined : 'The amount is not valid.';
  }

  private askForSignature(running: Running) {
    const { request, callbacks } = running;
    // `press` has already cleared the screen, but the transaction keeps running until the question
    // is answered or the till cancels. The merchant's receipt is handed over now, for signing, and
    // `signed` keeps `complete` from issuing a second one.
    const merchantReceipt = receiptOf(running, 'MERCHANT COPY', 'APPROVED WITH SIGNATURE');
    if (request.integratedReceipt) callbacks.receiptCallback({ signatureRequired: true, merchantReceipt });
    callbacks.questionCallback({ text: 'Signature OK?', options: ['YES', 'NO'] }, option =>
      this.complete(running, option === 'YES' ? 'APPROVED' : 'REVERSED', { signed: true }),
    );
  }

  private complete(running: Running, result: string, { tip = 0, surcharge = 0, signed = false } = {}) {
    // A question may be answered after the transaction has ended in another way.
    if (running !== this.running) return;
    // Done before the callbacks, so that one of them may start the next transaction without
    // finding the terminal busy.
    this.running = this.screen = undefined;

    const { type, time, request, callbacks } = running;
    // A tip of 200 on 1250 books 1450. The result then has a base of 12.5 and a transaction amount
    // of 14.5 dollars, but a `tipAmount` of "200", as that field is in cents.
    const booked = { type, time, cents: running.cents + tip + surcharge };
    const approved = result === 'APPROVED';
    // Tip and surcharge are part of the booked amount, so the reports count them too.
    if (approved) this.journal.push(booked);
    if (approved && request.integratedReceipt && !signed)
      callbacks.receiptCallback({ signatureRequired: false, merchantReceipt: receiptOf(booked, 'MERCHANT COPY', result) });
    // Comes last, after any receipt. A tip or surcharge of zero leaves its field out of the
    // result.
    callbacks.transactionCompleteCallback({
      result,
      baseAmount: amountText(running.cents / 100),
      transactionAmount: amountText(booked.cents / 100),
      ...(tip > 0 && { tipAmount: String(tip) }),
      ...(surcharge > 0 && { surchargeAmount: amountText(surcharge / 100) }),
      ...(approved && { cardType: CARD_TYPE, elidedPan: 'xxxxxxxxxxxx1111', transactionReference: uuid().slice(0, 8) }),
      ...(request.integratedReceipt && { customerReceipt: receiptOf(booked, 'CUSTOMER COPY', result) }),
    });
  }
}
