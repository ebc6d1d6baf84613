export { type Invoice, type InvoicedOrder, invoiceMail, type InvoiceSettings } from './invoice';
