export { type Invoice, type InvoicedOrder, invoiceHtml, invoiceMail, type InvoiceSettings } from './invoice';
