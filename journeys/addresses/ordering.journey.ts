import { it } from 'vitest';
import { visitAll } from './travel';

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
