import { modal } from '#ui';

export { BluetoothService } from './bluetooth.service';
export type { PrintJob } from './commands/print-job';
export { type CancelledLines, KitchenPaper } from './kitchen-paper';
export { PrintTransport } from './print-transport';
export type { PrintedBill, PrintedOrder, PrintedVoucher } from './printables';
export { PrinterService } from './printer.service';
export { receiptHeading } from './receipt-heading';

export const printconfigModal = modal(() => import('./printconfig/printconfig.page').then(m => m.PrintconfigPage), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
});
