/*
 * Opens the pages of the till, the kitchen and the hall, then has a waiter, a cook and whoever
 * takes bookings use those of their own work. All the roles are tried at tablet size.
 */
import { it } from 'vitest';
import { visitAll } from './travel';
import { expectUsable } from './usable';

// `printpreview` is listed twice as it has an address at the top and another below
// `/orderrecords/`.
it('opens every page of the board and order entry', () =>
  visitAll({
    '/': 'orderrecords printpreview',
    '/orderrecords/': 'preparingtime printpreview newordernoti addorder tablenumber dockethistory table-timer-option',
  }));

it('opens every page of counter payment', () =>
  visitAll({
    '/': 'tyrosetting eftpossetting',
    '/orderrecords/': 'payatshop payatshop/splitpay discount paycard paydone history addplate summary/transaction-detail',
  }));

it('opens every page of kitchen and hall', () =>
  visitAll({
    '/': 'kds hallscreen hallscreen/viewdocket waitingcustomer',
  }));

// Should a page lock the window, the session is cleared and the app loaded anew at `/home` before
// the next address, so the order of the list does not matter for that.
it('a waiter can use their pages', () =>
  expectUsable(
    `/home /orderrecords /orderrecords/addorder /orderrecords/tablenumber /orderrecords/dockethistory /orderrecords/history
      /orderrecords/preparingtime /orderrecords/discount /orderrecords/addplate /orderrecords/cashup /printpreview
      /orderrecords/paydone /orderrecords/payatshop/splitpay /orderrecords/newordernoti /orderrecords/clienttablet/customeralert
      /waitingcustomer /oview /pview /customerscreen /cview`,
    { as: 'waiter', screen: 'tablet' },
  ));

it('a cook can use their pages', () => expectUsable('/kds /hallscreen /hallscreen/viewdocket', { as: 'cook', screen: 'tablet' }));

it('whoever takes bookings can use their pages', () =>
  expectUsable('/bookinglist /bookinglist/bookingdetail', { as: 'bookings', screen: 'tablet' }));
