/*
 * Takes the pages by which a shop and the platform are run through the same two checks: that each
 * address opens a page, and that the role meant for it can use that page. Names are joined to
 * their parent as plain text, so a parent needs its closing slash.
 */
import { it } from 'vitest';
import { visitAll } from './travel';
import { expectUsable } from './usable';

it('opens every page of menu, printing and settings', () =>
  visitAll({
    '/': 'plateitem menumanage customoption menusetting register register/printconfig setting tableedit tyroinfo',
    '/home/list/': 'addshop addshop/cafe1 addshop/cafe1/1 addmenu',
  }));

// `saleresult` stands under both parents because these are two addresses, `/saleresult` and
// `/orderrecords/saleresult`, and each is visited.
it('opens every page of reports, roster and expenses', () =>
  visitAll({
    '/': 'saleresult roster roster/1 expense-manage expense-manage/add-expense',
    '/orderrecords/': 'saleresult saleresult/cashinout summary cashup',
  }));

// Line breaks in the template part names just as blanks do. A blank at its very start or end would
// add an empty name, and so a visit to the bare parent.
it('opens every page of members and administration', () =>
  visitAll({
    '/': `myaccount myorderhistory applicant shopmember apppaidchk ios-sync servora-dev-home openai-test
    google-map-booking-server-test android-kiosk-dev facebook-api-dev qrscanreport`,
    '/register/': 'shopmember shopmember/reorder-member',
  }));

it('an owner can use the pages of menu, settings and reports', () =>
  expectUsable(
    `/register /register/printconfig /setting /home/list/addshop /home/list/addshop/wattle /home/list/addmenu /plateitem /menumanage
      /customoption /menusetting /tableedit /tyroinfo /tyrosetting /eftpossetting /saleresult /saleresult/cashinout
      /orderrecords/summary /pviewsetting /android-tv-setting`,
    { as: 'owner', screen: 'tablet' },
  ));

it('whoever plans the roster can use their pages', () =>
  expectUsable('/roster /expense-manage /expense-manage/add-expense', { as: 'roster', screen: 'tablet' }));

// One page goes through the whole list in this order, so the first address with a fault ends the
// test and those after it stay unchecked.
it("the platform's staff can use their pages", () =>
  expectUsable(
    `/news /business /user /other /applicant /apppaidchk /ios-sync /servora-dev-home /openai-test /google-map-booking-server-test
      /android-kiosk-dev /facebook-api-dev /qrscanreport`,
    { as: 'developer', screen: 'tablet' },
  ));
