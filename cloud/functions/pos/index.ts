/*
 * Gathers the handlers of the point-of-sale side into one Backend value and holds no logic of its
 * own. Functions, triggers and jobs are kept apart since they differ in shape: a trigger names a
 * collection and reacts to its documents, while a job runs without any one document having
 * changed.
 */
import type { Backend } from '../function';
import { checkVoucher } from './check-voucher';
import { uberAcceptOrder, uberCancelOrder, uberReadyOrder } from './marketplace';
import { endParty, endUnseenParties } from './party/end-party';
import { noteOwedRefund, tellForgotten } from './forgotten-orders';
import { joinMergedOrder, joinMergedTable } from './party/merged-tables';
import { noteClosedBuffet, tellUnpaidBuffets } from './party/unpaid-buffets';
import { marketplaceSignIn, marketplaceSignOut } from './marketplace-pages';
import { chargeTakenOrders, noteDueCharge, payconfirm } from './payconfirm';
import { refundpay } from './refundpay';
import { stateChange } from './state-change';
import { followBill, followMissed, followOrder, followTender } from './tenders';
import { applyWeekdaySurcharges } from './weekday-surcharges';
import { noteAsked, tellLostAnswers } from './payment-server/asked-money';
import { bookMovedMoney } from './payment-server/moved-money';
import { paymentRefunds, paymentServer, terminalRequestStatus } from './payment-server';

/**
 * Some entries work only as a pair across the groups. The trigger noteOwedRefund puts a remindAt
 * ten minutes ahead on a cancelled order's charge, and the job tellForgotten goes over those same
 * charges. Keys are shorthand, so renaming an export renames its entry too.
 */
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
  triggers: {
    endParty,
    followBill,
    followOrder,
    followTender,
    joinMergedOrder,
    joinMergedTable,
    noteAsked,
    noteClosedBuffet,
    noteDueCharge,
    noteOwedRefund,
  },
  jobs: {
    applyWeekdaySurcharges,
    bookMovedMoney,
    chargeTakenOrders,
    endUnseenParties,
    followMissed,
    tellForgotten,
    tellLostAnswers,
    tellUnpaidBuffets,
  },
};
