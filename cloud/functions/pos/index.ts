import type { Backend } from '../function';
import { checkVoucher } from './check-voucher';
import { uberAcceptOrder, uberReadyOrder } from './marketplace';
import { marketplaceSignIn, marketplaceSignOut } from './marketplace-pages';
import { payconfirm } from './payconfirm';
import { stateChange } from './state-change';
import { applyWeekdaySurcharges } from './weekday-surcharges';

export const pos: Backend = {
  functions: { checkVoucher, marketplaceSignIn, marketplaceSignOut, payconfirm, stateChange, uberAcceptOrder, uberReadyOrder },
  jobs: { applyWeekdaySurcharges },
};
