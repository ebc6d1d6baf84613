/*
 * Holds the alert for each reason that a voucher or a scan can be turned down for. The `Record`
 * over both unions makes the compiler demand an entry per reason, so adding one to either type
 * breaks the build until it is worded here.
 */
import type { VoucherRefusal } from '#records';
import type { AlertOptions } from '#ui';
import type { ScanFailure } from '#rewards/scanning';

export const voucherAlerts: Record<VoucherRefusal | ScanFailure, AlertOptions> = {
  BARCODE_FORMAT_ERROR: { header: 'SCAN FAIL', message: 'The barcode format is incorrect.\nPlease check the barcode again.' },
  BARCODE_TYPE_ERROR: {
    header: 'SCAN FAIL',
    message: 'The barcode type does not match the voucher format.\nPlease check the barcode once again',
  },
  USED: { header: 'USED VOUCHER', message: 'This voucher has already been used.' },
  SHOPKEY_IS_INCORRECT: { header: 'Voucher Scan Fail', message: 'It does not match the store that issued the voucher.' },
  EXPIRED: { header: 'Expired Voucher', message: 'This voucher has been expired.' },
  NOT_EXIST_VOUCHER: {
    header: 'NOT FOUND',
    message: 'The voucher could not be found.\nPlease check the expiration date or\ncheck the barcode again.',
  },
};
