/*
 * Checks addresses for guests, customers, drivers and waitlist hosts in two ways. The first four
 * tests only ask that each address leads to one page, and take them all in a single browser page.
 * The others sign in by role and look on each page for serious accessibility faults and for text
 * such as "undefined" or "NaN".
 */
import { it } from 'vitest';
import { visitAll } from './travel';
import { expectUsable } from './usable';

// The last address has no page of its own, yet it must lead to one that is not the order page, or
// the visit times out.
it('opens every page of home and delivery', () =>
  visitAll({
    '/': 'home news contact signin becomepartner driver deliveryrecords signdriver home/tips no/such/page',
  }));

it('opens every page of bookings and the waitlist', () =>
  visitAll({
    '/': `bk/cafe1 bk/cafe1/1 bookinglist bookinglist/bookingdetail registerwaiting queue waitingguest/abc wg/abc
    queuesetting queuesystem-qr/abc queuesystem-qr-create`,
    '/queue/': 'timeout queueguest setting setting/cnc setting/smsbalance-tolist-byday',
  }));

it('opens every page of customer screens', () =>
  visitAll({
    '/': 'customerscreen cview pview pviewsetting oview android-tv-setting',
  }));

it('opens every page of rewards and SMS', () =>
  visitAll({
    '/': 'loyalty-screen gc-list giftcard gc-term-and-conditions barcode-generator voucher rewards home/loyalty-guide sms o/abc',
    '/sms/': 'extract-data guide-show0 guide-show1 credit-history',
  }));

it('a guest can use the pages of bookings, gift cards and the waitlist', () =>
  expectUsable(
    `/bk/jetty /bk/boathouse /giftcard /gc-term-and-conditions /o/abc /queuesystem-qr/dumpling /wg/dumpling1
      /waitingguest/dumpling6 /registerwaiting /register`,
  ));

// `/order` can stand here but not in a `visitAll` list: there the order page is where each visit
// starts, so it counts as not yet arrived.
it('a customer can use their pages', () => expectUsable('/home /myorderhistory /myaccount /home/tips /order', { as: 'regular' }));

it('a driver can use their pages', () => expectUsable('/home /driver /deliveryrecords /signdriver', { as: 'driver' }));

it('the host of a waitlist can use their pages', () =>
  expectUsable(
    `/queuesystem-qr-create /queue/setting /queue/setting/cnc /queue/setting/smsbalance-tolist-byday /queue/timeout
      /queue/queueguest /queue`,
    { as: 'host', screen: 'tablet' },
  ));
