/*
 * Starts one transaction through the given `initiate` and gathers the terminal's callbacks into a
 * single promise. Status texts feed the progress notice until a question ends it, and the option
 * that staff choose goes back to the terminal. The latest receipt is held in a shared variable
 * until completion, which closes what is still open. The promise resolves with whatever response
 * arrives, so a caller must look at the response to learn whether the payment went through.
 */
import type { GlobalVarService } from '#app';
import type { TransactionCallbacks, TransactionRequest, TransactionResult } from '#platform/payments';
import { inCents } from '#records';
import type { TakenCharge } from '#records/tenders';
import type { Messages, Question } from '#ui';
import type { TerminalProgress } from './progress';

interface TyroOutcome extends Pick<TakenCharge, 'merchantReceipt' | 'merchantReceiptPrinted'> {
  response: TransactionResult;
}

interface Till {
  gv: GlobalVarService;
  messages: Messages;
  progress: TerminalProgress;
  printForSignature(merchantReceipt: string): void;
  showStatus?(status: string): void;
}

/** One purchase or refund on a Tyro terminal, with its questions put to staff. */
export function runOnTyro(
  dollars: number,
  initiate: (request: TransactionRequest, callbacks: TransactionCallbacks) => void,
  { gv, messages, progress, printForSignature, showStatus }: Till,
): Promise<TyroOutcome> {
  // The amount travels as text in cents: 12.5 dollars becomes "1250".
  const request = { amount: String(inCents(dollars)), ...gv.tyroID, integratedReceipt: gv.tyrosetting.integratedReceipt };
  let receipt: Omit<TyroOutcome, 'response'> = { merchantReceiptPrinted: false };
  let asked: Question<string | undefined> | undefined;

  return new Promise(resolve =>
    initiate(request, {
      statusMessageCallback(status) {
        progress.say(status);
        if (status) showStatus?.(status);
      },
      questionCallback(question, answer) {
        progress.end();
        asked?.dismiss();
        asked = ask(messages, question);
        // Undefined means that the alert closed without a choice, for example because a newer
        // question replaced it, and must not reach the terminal as an answer.
        void asked.then(option => option !== undefined && answer(option));
      },
      receiptCallback({ signatureRequired, merchantReceipt }) {
        // A later receipt replaces the text, but the flag stays true once a copy for signature has
        // been printed.
        receipt = { merchantReceipt, merchantReceiptPrinted: signatureRequired || receipt.merchantReceiptPrinted };
        if (signatureRequired) printForSignature(merchantReceipt);
      },
      transactionCompleteCallback(response) {
        progress.end();
        asked?.dismiss();
        // The receipt is copied here, so one that arrived after completion would not be in the
        // outcome.
        resolve({ response, ...receipt });
      },
    }),
  );
}

function ask(messages: Messages, { text, options, isError }: Parameters<TransactionCallbacks['questionCallback']>[0]) {
  // As objects, or an option "Cancel" would close the alert without an answer.
  const buttons = options.map(option => ({ text: option }));
  // The match is on the exact text; any other wording falls through to the general form. `reverse`
  // works in place, but on the array made by `map`, so the terminal's own options keep their
  // order.
  const words =
    text === 'Are you sure you want to cancel?'
      ? { header: 'Cancel Transaction', message: 'Would you like to CANCEL this transaction?', buttons: buttons.reverse() }
      : { header: isError ? 'Payment Error' : 'Question', message: text, buttons };
  return messages.alert({ ...words, backdropDismiss: false });
}
