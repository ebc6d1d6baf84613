// All that printing needs only once there is something to print. It brings the code pages, which are large.
export { PrintJob } from './commands/print-job';
export { orderCodeSlip, rosterQrSlip, tableQrSlip } from './documents/qr-slips';
export { receipt } from './documents/receipt';
export { drawerPulse, messageSlip, orderNumberSlip } from './documents/slips';
export { loadVoucherPictures, voucherSlip } from './documents/voucher';
export { KitchenPrinting } from './kitchen/kitchen-printing';
