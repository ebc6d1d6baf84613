import type { Allowance } from './functions/function';
import { FLOODED } from './functions/ordering/orders/count-order';

/** Minutes. */
export const HOUR = 60;
export const DAY = 24 * HOUR;

/** Beyond it, only those go on who have proved a phone number. */
interface Crowd {
  /** For each table of the shop. */
  added: Allowance[];
  /** What the shop's boards say then, once a day. */
  notice: string;
}

/** What holds for the documents of one collection. */
interface KindLimits {
  /** What one address may add to a shop where its people do not work. Twenty phones in a café that order at once share one. */
  added?: Allowance;
  changed?: Allowance;
  /** Both hold for twenty tables, and a larger house has as many times more. */
  growsWithHouse?: boolean;
  /** What all strangers together may add, as one laptop takes hundreds of addresses. */
  crowd?: Crowd;
  /** Bytes, whoever writes it. Many are read at once, and everybody waits for that. */
  largest?: number;
  /** Bytes in a shop that nobody has approved: anybody can have one. */
  largestUnapproved?: number;
  /** Whoever works at a shop counts like anybody: these are no shop's. */
  isForPlatform?: boolean;
}

const LIMITS: Record<string, KindLimits> = {
  order: {
    added: { times: 30, minutes: 10 },
    crowd: { added: [{ times: 5, minutes: 10 }], notice: FLOODED },
    // The largest that guests can place, and what staff add to it.
    largest: 300_000,
  },
  booking: {
    // In a day well below what all together may, or this alone would end online bookings for everybody.
    added: { times: 30, minutes: DAY, thenHourly: 2 },
    // More than the busiest morning before Christmas brings, but no attack of a day may take all tables of the next two months.
    crowd: {
      added: [
        { times: 3, minutes: HOUR },
        { times: 6, minutes: DAY },
      ],
      notice:
        'Unusually many bookings have been requested online, so somebody may be making them up. For now, guests who are not signed in with ' +
        'their phone number are asked to call you. Please turn down what is made up: it takes tables until then.',
    },
    // Staff can delete none, and each look at the calendar fetches them all.
    changed: { times: 60, minutes: HOUR },
    // Each change has its whole day read.
    largest: 10_000,
    largestUnapproved: 5000,
  },
  // Each change has all parties of two days read.
  waitinglist: { largest: 5000, largestUnapproved: 5000 },
  // Each scan of a member's code has three days of it read.
  Roster: { largest: 50_000, largestUnapproved: 5000 },
  tenders: {
    // Jobs go through all that are open, and each change of an order has those read that name it.
    added: { times: 100, minutes: HOUR },
    changed: { times: 300, minutes: HOUR },
    // A terminal's receipts are the longest part.
    largest: 30_000,
    largestUnapproved: 5000,
  },
  bill: {
    // As with tenders.
    added: { times: 100, minutes: HOUR },
    changed: { times: 300, minutes: HOUR },
    // Each of twenty people who share one evenly has a copy of its sixty lines, and a terminal's receipt. No document may be larger.
    largest: 2 ** 20,
    largestUnapproved: 20_000,
  },
  // A thousand bills with a Sunday's surcharge and a card fee come to 700,000. Each change of a sale has those of its days read.
  daily: { largest: 900_000 },

  // Shops.
  list: {
    added: { times: 10, minutes: HOUR },
    // One with eighty tables and sixty categories has 200,000. Customers' searches read many.
    largest: 300_000,
    // With forty tables and thirty categories, its owner must be able to finish setting it up.
    largestUnapproved: 100_000,
  },
  // Dishes. A set menu has copies of all options of the eighty that can be chosen for it.
  // Owners make theirs while they wait for approval.
  menu: { largest: 200_000, largestUnapproved: 120_000 },
  // By the megabyte. A new shop's menu has three hundred, each with its thumbnail.
  picture: { added: { times: 600, minutes: HOUR }, largest: Infinity, largestUnapproved: Infinity },
  // Guests' orders have most of the shop's read.
  qrlink: { largest: 10_000 },

  // These end with a table's party: a full document would have no room for the next one's code.
  tableOrder: { largest: 5000 },
  tableTimer: { largest: 5000 },
  flexgroupcat: { largest: 20_000 },
  tablecall: {
    // Each rings the shop's tills, and anybody can call for any table. All guests on a restaurant's Wi-Fi call less. Whoever uses this up there
    // keeps the others from calling, so it must not be for long.
    added: { times: 40, minutes: 10 },
    changed: { times: 30, minutes: 10 },
    growsWithHouse: true,
    largest: 5000,
  },
  // What guests put into one table's shared cart. With more than 3,000 in two sittings (`SharedCarts`), nobody could read it.
  item: { added: { times: 60, minutes: 10 } },

  review: {
    // Each needs a paid order, and a campus shares an address: a refused review takes its tip along.
    added: { times: 30, minutes: DAY },
    // Six reports hide one for good, and accounts to report from are free.
    changed: { times: 20, minutes: DAY },
    // Visitors of a shop's page read the newest in one go.
    largest: 20_000,
  },
  // Parties that register their visit. With more than 30,000 in a day, its list could not be read.
  checkin: { added: { times: 200, minutes: 10 } },
  // The scans of one code. Administrators read those of all shops, and anybody can make up codes in a shop of his own.
  performance: { added: { times: 100, minutes: DAY }, largest: 5000, isForPlatform: true },
  // Whoever looks at the shop reads all of its votes.
  wannaOrderHere: { added: { times: 60, minutes: DAY } },

  // A shop finds its TV by a short pin. Within a week, one machine could have announced others with every pin, and nobody can
  // delete those.
  androidtv: { added: { times: 30, minutes: DAY }, isForPlatform: true },
  // Administrators read them one by one. Somebody's request to be deleted may be among them.
  enquiry: { added: { times: 30, minutes: DAY }, isForPlatform: true },
  wishstore: { added: { times: 30, minutes: DAY }, isForPlatform: true },
  // Read with nearly every request of its person.
  user: { largest: 200_000 },
};

/** In a shop of their own people make up the collections' names, such as "constructor". */
export const limitsOf = (collection: string): KindLimits => (Object.hasOwn(LIMITS, collection) ? LIMITS[collection] : {});
