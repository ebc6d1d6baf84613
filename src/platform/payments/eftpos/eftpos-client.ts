// What the app uses of the EFTPOS vendor's browser client, under the vendor's own names.

export interface EftposClient {
  pairTerminal(mid: string, tid: string, report: (progress: PairingReport) => void): void;
  initiatePurchase(request: PurchaseRequest, callbacks: TransactionCallbacks): void;
  initiateRefund(request: TransactionRequest, callbacks: TransactionCallbacks): void;
  cancelCurrentTransaction(): void;
  reconciliationReport(request: ReconciliationRequest, answer: (report: ReconciliationReport) => void): void;
}

export interface PosProductInfo {
  posProductVendor: string;
  posProductName: string;
  posProductVersion: string;
  siteReference?: string | null;
}

export interface PairingReport {
  status: 'inProgress' | 'success' | 'failure';
  message?: string;
  integrationKey?: string;
}

export interface TransactionRequest {
  /** Cents. */
  amount: string;
  mid: string | null;
  tid: string | null;
  integrationKey: string | null;
  /** The till prints the receipts, not the terminal. */
  integratedReceipt: boolean;
}

export interface PurchaseRequest extends TransactionRequest {
  cashout: string;
  enableSurcharge: boolean;
}

export interface TransactionCallbacks {
  receiptCallback(receipt: { signatureRequired: boolean; merchantReceipt: string }): void;
  questionCallback(question: { text: string; options: string[]; isError?: boolean }, answer: (option: string) => void): void;
  statusMessageCallback(message: string): void;
  /** Called exactly once for each transaction. */
  transactionCompleteCallback(result: TransactionResult): void;
}

export interface TransactionResult {
  /** "APPROVED", "DECLINED", "CANCELLED", "REVERSED", "SYSTEM ERROR", "NOT STARTED" or "UNKNOWN". */
  result: string;
  /** Dollars, as the next two. */
  baseAmount?: string;
  transactionAmount?: string;
  surchargeAmount?: string;
  /** Cents. */
  tipAmount?: string;
  cardType?: string;
  elidedPan?: string;
  transactionReference?: string;
  authorisationCode?: string;
  issuerActionCode?: string;
  customerReceipt?: string;
}

export interface ReconciliationRequest {
  /** "20261226" */
  terminalBusinessDay: string;
  type: 'summary' | 'detail';
  format: 'txt' | 'xml';
}

export interface ReconciliationReport extends Pick<ReconciliationRequest, 'type' | 'format'> {
  result: 'success' | 'failure';
  error?: string;
  data?: string;
}
