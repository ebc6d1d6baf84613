import { it } from 'vitest';
import { visitAll } from './travel';

it('opens every page of menu, printing and settings', () =>
  visitAll({
    '/': 'plateitem menumanage customoption menusetting register register/printconfig setting tableedit tyroinfo',
    '/home/list/': 'addshop addshop/cafe1 addshop/cafe1/1 addmenu',
  }));

it('opens every page of reports, roster and expenses', () =>
  visitAll({
    '/': 'saleresult roster roster/1 expense-manage expense-manage/add-expense',
    '/orderrecords/': 'saleresult saleresult/cashinout summary cashup',
  }));

it('opens every page of members and administration', () =>
  visitAll({
    '/': `myaccount myorderhistory applicant shopmember apppaidchk ios-sync servora-dev-home openai-test
    google-map-booking-server-test android-kiosk-dev facebook-api-dev qrscanreport`,
    '/register/': 'shopmember shopmember/reorder-member',
  }));
