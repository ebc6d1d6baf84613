/*
 * Joins the handlers for bookings into one `Backend`, grouped by what starts them: functions
 * answer requests, triggers follow changes to stored documents, and jobs run as time passes. A new
 * handler has to be added to its group here.
 */
import type { Backend } from '../function';
import { fillBookedDays, keepBookedDays, listDueDays } from './booked-days';
import { bookingsOfClosedDays } from './closed-days';
import { finishDeposits } from './deposits/ledger';
import { bookdirectPay, directpay, gatewayEvents } from './deposits/pay';
import { emailsend } from './emailsend';
import { closeBooking, openBooking } from './guest-link';
import { bookingRequestNotice, dropReply, noteGuestsChange } from './request-notice';
import { tellUnanswered } from './unanswered';

export const bookings: Backend = {
  functions: { directpay, bookdirectPay, gatewayEvents, emailsend, openBooking },
  triggers: { bookingsOfClosedDays, closeBooking, keepBookedDays, listDueDays, bookingRequestNotice, dropReply, noteGuestsChange },
  jobs: { fillBookedDays, finishDeposits, tellUnanswered },
};
