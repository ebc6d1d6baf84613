export { receiptBill } from './receipt-bill';
