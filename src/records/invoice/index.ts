export { chargedBill } from './charged-bill';
export { type Invoice, type InvoicedOrder, invoiceHtml, invoiceMail, type InvoiceSettings } from './invoice';
