import { it } from 'vitest';
import { visitAll } from './travel';

it('opens every page of home and delivery', () =>
  visitAll({
    '/': 'home news contact signin becomepartner driver deliveryrecords signdriver home/tips',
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
