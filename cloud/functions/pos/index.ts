import type { Backend } from '../function';
import { checkVoucher } from './check-voucher';
import { uberAcceptOrder } from './marketplace';

export const pos: Backend = {
  functions: { checkVoucher, uberAcceptOrder },
};
