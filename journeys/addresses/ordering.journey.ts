/*
 * Covers what guests see from finding a shop to placing an order, and the pages by which an owner
 * keeps members and sends messages. Opening is tested with made-up shop names such as `cafe1`, use
 * with other shops and a role where one is needed.
 */
import { it } from 'vitest';
import { visitAll } from './travel';
import { expectUsable } from './usable';

// The third parent holds a shop already, so `detail/Tea` becomes
// `/home/list/shop/cafe1/Cafe/detail/Tea`. `order/cart` counts as arrived although visits start at
// `/order`, because that path is compared as a whole.
it('opens every page of the shop page and the cart', () =>
  visitAll({
    '/': 'q/t12 qr/cafe1/12 order/cart order/done',
    '/home/list/': 'shop/cafe1/Cafe shop/cafe1/Cafe/12 detail',
    '/home/list/shop/cafe1/Cafe/': 'detail/Tea openinghours reviews thanksvisit tableorder franchiselist consentalert notice',
  }));

it('opens every page of discovery and the self-order tablet', () =>
  visitAll({
    '/': 'checkinlist m/testcafe menu/cafe1 site',
    '/home/': 'list list/location',
    '/orderrecords/': 'clienttablet clienttablet/customeralert',
  }));

// No role is given, so these are opened as a visitor without one.
it('a guest can use the pages of the shop and the cart', () =>
  expectUsable(`/home /home/list /home/list/location /news /contact /signin /becomepartner /q/table1 /q/takeaway /qr/wattle/1 /order/cart /checkinlist
      /home/list/shop/wattle/x/openinghours /home/list/shop/wattle/x/reviews /home/list/shop/wattle/x/tableorder /menu/wattle /site
      /m/testcafe /home/list/shop/wattle/x/takeaway /home/list/shop/wattle/x/detail/eggsontoast /home/list/shop/wattle/x/consentalert
      /home/list/shop/wattle/x/thanksvisit /home/list/shop/bean-city/x/franchiselist /home/list/shop/bean-city/x/notice /order/done`));

it('an owner can use the pages of members, rewards and SMS', () =>
  expectUsable(
    `/shopmember /register/shopmember/reorder-member /gc-list /voucher /barcode-generator /rewards /home/loyalty-guide /loyalty-screen
      /sms /sms/extract-data /sms/guide-show0 /sms/guide-show1 /sms/credit-history`,
    { as: 'owner', screen: 'tablet' },
  ));
