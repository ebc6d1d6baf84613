import { it } from 'vitest';
import { visitAll } from './travel';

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
