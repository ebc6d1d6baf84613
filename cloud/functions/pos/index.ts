import type { Backend } from '../function';
import { followBill, followTender, followTenders } from './billed-money';
import { checkVoucher } from './check-voucher';
import { uberAcceptOrder, uberCancelOrder, uberReadyOrder } from './marketplace';
import { endParty } from './end-party';
import { leaveMoney, leaveOrder, settleLeftMoney } from './left-money';
import { marketplaceSignIn, marketplaceSignOut } from './marketplace-pages';
import { payconfirm } from './payconfirm';
import { settleQueuedBill, settleQueuedBills } from './queued-bills';
import { refundpay } from './refundpay';
import { stateChange } from './state-change';
import { applyWeekdaySurcharges } from './weekday-surcharges';
import { paymentRefunds, paymentServer, terminalRequestStatus } from './payment-server';

export const pos: Backend = {
  functions: {
    checkVoucher,
    paymentServer,
    paymentRefunds,
    terminalRequestStatus,
    marketplaceSignIn,
    marketplaceSignOut,
    payconfirm,
    refundpay,
    stateChange,
    uberAcceptOrder,
    uberCancelOrder,
    uberReadyOrder,
  },
  triggers: { endParty, followBill, followTender, leaveMoney, leaveOrder, settleQueuedBill },
  jobs: { applyWeekdaySurcharges, followTenders, settleLeftMoney, settleQueuedBills },
};
