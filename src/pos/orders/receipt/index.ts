export { receiptBill } from './receipt-bill';
export { partSuffix, type PrintedDocket, ReceiptPrinting } from './receipt-printing';
