import type { PayResponse, RefundRecord } from '../bill';
import { amountText } from '../money';
import { isApproved, type ReceiptLine, type TerminalOutcome } from './messages';

const COLUMNS = 32;

/** A lone "%" in a text is no reason to lose a payment. */
function decoded(text = '') {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Why the terminal said no, if it tells. */
export const reasonOf = (outcome: TerminalOutcome) => {
  const text = decoded(outcome.Response?.AdditionalResponse);
  return (text.split('Reason: ')[1] ?? text.split('Reason=')[1])?.split('&s')[0] || undefined;
};

const pairLine = (name: string, value: string) =>
  `\n${(name + ' '.repeat(Math.max(COLUMNS - name.length - value.length - 1, 1)) + value).slice(0, COLUMNS)}`;

/** The terminal's receipt as text. That of a refund names the `refunded` amount, which the terminal leaves out. */
export function printFormattedReceiptForAdy(lines: ReceiptLine[], refunded?: string) {
  let receipt = '';
  for (const { Text } of lines) {
    const fields = new Map(
      decoded(Text)
        .split('&')
        .map(field => field.split('=', 2) as [string, string]),
    );
    const [key, name, value] = ['key', 'name', 'value'].map(field => decoded(fields.get(field)));
    if (key.startsWith('header')) continue;
    if (key === 'filler') receipt += '\n';
    else if (name && value) receipt += pairLine(name, value) + (refunded && name === 'Type' ? pairLine('REFUND', `$ ${refunded}`) : '');
    else if (name)
      receipt += (receipt && '\n') + (' '.repeat(Math.max(Math.floor((COLUMNS - name.length) / 2), 0)) + name).slice(0, COLUMNS);
  }
  return `${receipt}\n${'-'.repeat(COLUMNS)}`;
}

const receiptOf = (outcome: TerminalOutcome, copy: number, refunded?: string) => {
  const lines = outcome.PaymentReceipt?.[copy]?.OutputContent?.OutputText;
  return lines && printFormattedReceiptForAdy(lines, refunded);
};

export const merchantReceiptOf = (outcome: TerminalOutcome) => receiptOf(outcome, 0);

function commonPart(outcome: TerminalOutcome, refunded?: string) {
  const { TransactionID, TimeStamp } = outcome.POIData?.POITransactionID ?? {};
  return {
    eftPOSType: 'servora' as const,
    result: isApproved(outcome) ? 'APPROVED' : (outcome.Response?.Result ?? ''),
    customerReceipt: receiptOf(outcome, 1, refunded),
    transactionId: TransactionID,
    TimeStamp,
  };
}

/** An approval counts whatever else it lacks, since the money has moved; `asked` fills the gaps. */
export function formatADYPayResponseData(outcome: TerminalOutcome, asked: { amount: number; reference: string }): PayResponse {
  const { AcquirerTransactionID, AmountsResp, PaymentInstrumentData, PaymentAcquirerData } = outcome.PaymentResult ?? {};
  const amount = String(AmountsResp?.AuthorizedAmount ?? asked.amount);
  return {
    ...commonPart(outcome),
    authorisationCode: AcquirerTransactionID ?? null,
    baseAmount: amount,
    transactionAmount: amount,
    cardType: PaymentInstrumentData?.CardData?.PaymentBrand ?? null,
    elidedPan: PaymentInstrumentData?.CardData?.MaskedPan ?? null,
    issuerActionCode: '00',
    rrn: PaymentAcquirerData?.AcquirerPOIID ?? null,
    transactionReference: outcome.SaleData?.SaleReferenceID ?? asked.reference,
  };
}

export function formatADYReversalResponseData(outcome: TerminalOutcome, dollars: number, paid: PayResponse): RefundRecord {
  const { authorisationCode, cardType, elidedPan, issuerActionCode, rrn } = paid;
  const amount = amountText(dollars);
  return {
    ...commonPart(outcome, amount),
    authorisationCode,
    cardType,
    elidedPan,
    issuerActionCode,
    rrn,
    baseAmount: amount,
    transactionAmount: amount,
    transactionReference: `${paid.transactionReference}_${Math.floor(Math.random() * 101)}`,
  };
}
