/*
 * Gives the user `host` three shops and puts a queue of six parties at the first one's door. One
 * batch writes the profile, then each shop with its role and code, then two links for guests, and
 * last the parties with their text messages. Times count back from the moment of seeding, so the
 * queue looks equally fresh whenever it is made.
 */
import {
  dayNames,
  type Shop,
  type ShoplistEntry,
  shopDate,
  ShopStatus,
  slugOf,
  type UserProfile,
  type WaitConfig,
  type WaitingStatus,
} from '#records';
import { kioskNotice, staffNotice } from '#records/waitlist';
import type { Seeding } from './seeding';
import { alwaysOpen, resetHour } from './shop-parts';

const offering = (...names: string[]): WaitConfig => ({ preferences: names.map(name => ({ name, on: true })), preferenceList: names });
const usual: WaitConfig = { timeinterval: 10, customertype: 'family', waitable: true, SMSalertLevel: '2' };
/**
 * Waiting entries take this in whole and so spell it `shopName`. Profiles and links have
 * `shopname`, so they copy the value by hand.
 */
const busy = { shopkey: 'dumpling', shopName: 'Dumpling Lane' };

const shops: Record<string, Shop> = {
  [busy.shopkey]: {
    name: busy.shopName,
    waitconfig: {
      ...usual,
      ...offering('Window', 'Courtyard', 'Counter'),
      infantChairReady: true,
      infantsAgeRange: { start: 0, end: 2 },
      childrenAgeRange: { start: 3, end: 12 },
    },
  },
  wait1: { name: 'Test Diner', waitconfig: { ...usual, ...offering('Window') } },
  wait2: { name: 'New Noodles', openhours: dayNames.map(day => ({ day, text: 'PM 5:00~AM 2:00' })) },
};

/**
 * Oldest first, because the position gives the number in the queue. Each wish is among the
 * preferences that the first shop offers.
 */
const parties: { minutesAgo: number; status: WaitingStatus; adults: number; childs?: number; infants?: number; wish?: string }[] = [
  { minutesAgo: 75, status: 'confirm', adults: 2, wish: 'Window' },
  { minutesAgo: 62, status: 'cancel', adults: 5 },
  { minutesAgo: 48, status: 'confirm', adults: 2, childs: 2 },
  { minutesAgo: 31, status: 'call', adults: 3, wish: 'Courtyard' },
  { minutesAgo: 17, status: 'wait', adults: 2, childs: 1, infants: 1, wish: 'Window' },
  { minutesAgo: 6, status: 'wait', adults: 1, wish: 'Counter' },
];

/**
 * The shops of `host`: one with a queue at its door, one with none yet (guests join at `/queuesystem-qr/dumpling` and
 * `/queuesystem-qr/qw`), and a late one whose waitlist is not set up.
 */
export function seedWaitlist({ documents }: Seeding) {
  const shoplist = Object.entries(shops).map(([shopkey, { name = '' }], index): ShoplistEntry => ({
    shopkey,
    shopname: name,
    role: 'owner',
    index,
  }));
  const host: UserProfile = { accounttype: 'Business', shopkey: busy.shopkey, shopname: busy.shopName, shopowner: 'owner', shoplist };
  const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000);

  documents.batch(batch => {
    batch.update('user/host', host);
    for (const [shopkey, shop] of Object.entries(shops)) {
      // Kept apart from the rest because the reset hour is reckoned from them, time zone included,
      // before the shop is put together.
      const basics: Shop = { uid: 'host', members: ['host'], status: ShopStatus.openWithoutOrders, timeZoneId: 'Australia/Brisbane' };
      // The shop's own fields come last, so the late hours of `wait2` replace `alwaysOpen`.
      batch.set(`list/${shopkey}`, {
        ...basics,
        namelower: slugOf(shop.name ?? ''),
        openhours: alwaysOpen,
        resettime: resetHour(shopDate(basics, new Date())),
        ...shop,
      });
      batch.set(`list/${shopkey}/private/roles`, { host: 'owner' });
      batch.set(`list/${shopkey}/private/codes`, { password_manage: '1234' });
    }
    for (const [link, shopkey] of Object.entries({ dumpling: busy.shopkey, qw: 'wait1' })) {
      batch.set(`qrlink/${link}`, { shopkey, shopname: shops[shopkey].name, type: 'queuesystem-qr', createdate: new Date() });
    }

    parties.forEach(({ minutesAgo, status, adults, childs = 0, infants = 0, wish }, at) => {
      // Whatever became of a party happened 28 minutes after it joined, but not in the future: 75
      // minutes ago gives 47, and 17 gives 0, which is now.
      const [id, createdate, later] = [`dumpling${at + 1}`, ago(minutesAgo), ago(Math.max(minutesAgo - 28, 0))];
      const entry = { ...busy, number: at + 1, contact: `+6149157015${at}` };
      // A confirmed party was called before, so it gets both dates and the second message too.
      const wasCalled = status === 'call' || status === 'confirm';
      // The order counts: the `cancelby` of a cancelled party has to come after the empty one to
      // replace it.
      batch.set(`waitinglist/${id}`, {
        ...entry,
        status,
        createdate,
        adults,
        childs,
        infants,
        infantchair: infants > 0,
        smsreceive: true,
        cancelby: '',
        preferenceList: wish ? [wish] : [],
        ...(wasCalled && { calldate: later, callcount: 1 }),
        ...(status === 'confirm' && { confirmdate: later }),
        ...(status === 'cancel' && { canceldate: later, cancelby: 'Staff' }),
      });
      batch.set(`sms/${id}`, { ...kioskNotice(entry, { id, webOrigin: '' }), createdDate: createdate, sentDate: createdate });
      if (wasCalled) batch.set(`sms/${id}call`, { ...staffNotice(entry, 'call'), createdDate: later, sentDate: later });
    });
  });
}
