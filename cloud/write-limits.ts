// The access rules say who may write what, but cannot count. So how much people write is limited here, and how large it is.
import { phoneOf } from './caller';
import { CloudError, denied } from './errors';
import { parseFieldPath, valueAt } from './firestore/field-path';
import type { Attempt } from './firestore/guard';
import { textOf } from './firestore/texts';
import { sizeOf } from './firestore/value-parser';
import { numberOf } from './firestore/values';
import type { Fields, Value } from './firestore/wire';
import type { Allowance } from './functions/function';
import { FLOODED } from './functions/ordering/orders/count-order';
import type { Limits } from './limits';
import { shopkeyIn, type Workplaces } from './sender';

const HOUR = 60;
const DAY = 24 * HOUR;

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

/** Where nothing else is said. A hundred phones that look at the menu count a hundred scans. */
const USUAL: Allowance = { times: 1000, minutes: 10 };
/** A megabyte of nulls takes twenty on the disk, and everybody waits while they are read. */
const LARGEST = 1_500_000;
const LARGEST_UNAPPROVED = 50_000;
/** Beyond the largest size, for what answers it: a shop's reply, or a stranger's report. */
const ROOM_FOR_ANSWERS = 5000;
const LONGEST_REPORT = 100;
const LARGEST_NEW_PROFILE = 2000;

const NO_SHOP = '-';
/** What a shop without a layout counts as, and any that is smaller. */
const FEWEST_TABLES = 20;
/** An address may write at all shops together so many times what it may at one: a machine can name one after the other. */
const SHOPS_AT_MOST = 5;
/** What is larger counts as several. */
const BYTES_A_USE = 20_000;
/** The same at approved shops, for all but new orders: all the shop's screens fetch it. */
const BYTES_A_USE_ON_SCREENS = 5000;

/**
 * Of all that one address writes, so that the disk is full neither in a day nor in a week. Pictures count apart: a guest uploads hundreds of
 * megabytes in a minute, and the others on his Wi-Fi could not even call staff then.
 */
const MEGABYTES: Allowance = { times: 300, minutes: HOUR };
const MEGABYTES_IN_A_DAY: Allowance = { times: 400, minutes: DAY, thenHourly: 5 };
/**
 * Of what piles up outside approved shops, pictures aside: jobs and lists go through all of it. A new menu has one or two. People's own
 * profiles count apart, or one guest's junk would keep new customers on his Wi-Fi from registering.
 */
const MEGABYTES_UNAPPROVED: Allowance = { times: 50, minutes: DAY, thenHourly: 1 };
/** A new shop's menu has three hundred. Nobody looks through them, so they stay. */
const MEGABYTES_OF_PICTURES_IN_A_WEEK: Allowance = { times: 400, minutes: 7 * DAY, thenHourly: 1 };
/** Of what one member of a shop's staff adds, pictures too; and all of them together, as an owner can take on thirty accounts. */
const MEGABYTES_OF_STAFF: Allowance = { times: 5000, minutes: DAY };
const MEGABYTES_OF_ALL_STAFF: Allowance = { times: 15_000, minutes: DAY };

/** Of a document's path, in tables and indexes. */
const COPIES_OF_PATH = 7;
/** What the disk needs for the smallest document. */
const LEAST_BYTES = 1000;
/** A guest's order is stored anew once it is checked, with copies of its shop's categories, and each line as the menu has it. */
const LEAST_BYTES_OF_ORDER = 50_000;
const LEAST_BYTES_OF_LINE = 450;

export interface Visit extends Attempt {
  project: string;
  /** What strangers are counted by. */
  address: string;
}

interface Written {
  collection: string;
  /** Its path: a shop has one for each table's cart. */
  list: string;
  isChange?: boolean;
  isBelowShop?: boolean;
  shopkey: string | undefined;
  /** In bytes, like all that follow. */
  size: number;
  growth: number;
  /** Of an order's lines. */
  lines?: number;
  /** Tables that a booking takes beside those that it had. They are taken until staff turn it down. */
  tables?: number;
}

/** In a shop of their own people make up the collections' names, such as "constructor". */
const limitsOf = (collection: string): KindLimits => (Object.hasOwn(LIMITS, collection) ? LIMITS[collection] : {});

const ORDERED = parseFieldPath('detail.item');
const [ADULTS, TABLES] = ['adults', 'tablelist'].map(parseFieldPath);
const ADULTS_AT_A_TABLE = 4;
const LAYOUT = parseFieldPath('gridSet');

function sizeOfLines(order: Fields | undefined) {
  const lines = order && valueAt(order, ORDERED);
  return lines ? Math.max(sizeOf({ lines }), lengthOf(lines) * LEAST_BYTES_OF_LINE) : 1;
}

function tablesOf(booking: Fields | undefined) {
  const adults = booking && valueAt(booking, ADULTS);
  return booking ? Math.max(lengthOf(valueAt(booking, TABLES)), Math.ceil((numberOf(adults) || 0) / ADULTS_AT_A_TABLE)) : 0;
}

const lengthOf = (list: Value | undefined) => (list && 'arrayValue' in list ? (list.arrayValue.values?.length ?? 0) : 0);

/** Of what the app writes, the text on the disk is at most thrice as long. A null has one byte, and takes twenty-six there. */
const sizeOnDisk = (path: string, fields: Fields | undefined) =>
  fields ? Math.max(sizeOf(fields), textOf(fields).length / 3) + COPIES_OF_PATH * path.length : 1;

export class WriteLimits {
  constructor(
    private readonly workplaces: Workplaces,
    private readonly limits: Limits,
    private readonly hasRoom: () => boolean,
    /** Called while a commit is judged, so it must not write before it returns. */
    private readonly tellStaff: (project: string, shopkey: string, id: string, message: string) => void,
  ) {}

  /** Counts a document that is about to be written or deleted, or refuses that. */
  countWrite(visit: Visit, path: string, after: Fields | undefined) {
    const segments = path.split('/');
    const before = visit.stored(path);
    const size = sizeOnDisk(path, after);
    this.count(visit, {
      collection: segments.at(-2)!,
      list: segments.slice(0, -1).join('/'),
      // Whoever deletes what is not there has added nothing.
      isChange: !!before || !after,
      isBelowShop: segments.length > 2,
      shopkey: ['list', 'report', 'ananlytics'].includes(segments[0]) ? segments[1] : shopkeyIn(after ?? before),
      size,
      growth: size - sizeOnDisk(path, before),
      lines: sizeOfLines(after),
      tables: tablesOf(after) - tablesOf(before),
    });
  }

  countPicture(visit: Visit, shopkey: string | undefined, size: number) {
    this.count(visit, { collection: 'picture', list: 'picture', shopkey, size, growth: size });
  }

  private count(visit: Visit, written: Written) {
    const { isForPlatform } = limitsOf(written.collection);
    const shop = isForPlatform ? undefined : this.workplaces.approvedShop(visit, written.shopkey);
    const worksHere = this.workplaces.worksAt(visit, shop);
    checkSize(written, worksHere, !!shop);
    if (!worksHere && !isNeededToSignIn(written) && written.growth > 0 && !this.hasRoom()) throw denied('The cloud has no room left.');
    try {
      if (worksHere) this.countStaff(visit, shop, written);
      else this.countStranger(visit, shop, written);
    } catch (error) {
      // With any other status a device sends its write again and again, and all its later ones wait behind that.
      throw error instanceof CloudError ? denied(`Too much was written from your network. ${error.message}`) : error;
    }
  }

  /** Not by their address: whoever works at any shop could keep all tills on a café's network from storing anything. */
  private countStaff({ project, caller }: Visit, shop: string | undefined, { growth }: Written) {
    if (growth <= 0 || caller.kind !== 'user') return;
    this.countBytes(`${project} ${caller.uid} bytes of staff`, MEGABYTES_OF_STAFF, growth);
    this.countBytes(`${project} ${shop ?? NO_SHOP} bytes of all staff`, MEGABYTES_OF_ALL_STAFF, growth);
  }

  private countStranger(visit: Visit, shop: string | undefined, written: Written) {
    const { project, address } = visit;
    const { collection, list, isChange, isBelowShop, size, growth } = written;
    const isNewOrder = collection === 'order' && !isChange;
    const bytes = Math.max(size, isNewOrder ? LEAST_BYTES_OF_ORDER : LEAST_BYTES);
    const sort = collection === 'picture' ? 'pictures' : 'documents';
    this.countBytes(`${project} ${address} bytes of ${sort}`, MEGABYTES, bytes);
    const overTime = sort === 'pictures' ? MEGABYTES_OF_PICTURES_IN_A_WEEK : MEGABYTES_IN_A_DAY;
    this.countBytes(`${project} ${address} bytes of ${sort} over time`, overTime, bytes);
    if (!shop && sort === 'documents') {
      const pile = collection === 'user' ? 'profiles' : 'the rest';
      this.countBytes(`${project} ${address} bytes of ${pile} at no shop`, MEGABYTES_UNAPPROVED, Math.max(growth, LEAST_BYTES));
    }

    const { added, changed } = limitsOf(collection);
    const allowance = (isChange ? changed : added) ?? USUAL;
    const { times, minutes, thenHourly = 0 } = allowance;
    const atAllShops = { times: times * SHOPS_AT_MOST, minutes, thenHourly: thenHourly * SHOPS_AT_MOST };
    // What people name themselves counts together.
    const kind = !shop && isBelowShop && !added ? 'anything' : collection;
    const what = isChange ? `${kind} changed` : kind;
    const uses = usesOf(written, !!shop);
    const place = shop ? `${shop} ${list}` : NO_SHOP;
    this.limits.spend([project, address, place, what].join(' '), allowance, { uses });
    this.limits.spend([project, address, what].join(' '), atAllShops, { uses });
    // The tables by which a booking grows count like those of a new one.
    const grown = Math.max(written.tables ?? 0, 0);
    if (shop && isChange && grown) this.limits.spend([project, address, place, kind].join(' '), added ?? USUAL, { uses: grown });
    if (shop) this.countCrowd(visit, shop, collection, isChange ? grown : uses);
  }

  private countCrowd({ project, caller, stored }: Visit, shop: string, collection: string, uses: number) {
    const { crowd, added } = limitsOf(collection);
    if (!crowd || !added || uses <= 0) return;
    const phone = phoneOf(caller);
    if (phone) return this.limits.spend([project, shop, collection, phone].join(' '), added, { uses });

    const layout = stored(`list/${shop}`);
    const tables = Math.max(lengthOf(layout && valueAt(layout, LAYOUT)), FEWEST_TABLES);
    try {
      for (const { times, minutes } of crowd.added)
        this.limits.spend([project, shop, collection, 'of all in', minutes].join(' '), { times: times * tables, minutes }, { uses });
    } catch (error) {
      this.tellStaff(project, shop, `${collection}s`, crowd.notice);
      throw error;
    }
  }

  /** What is smaller than a megabyte counts as one, but only once in so many times. */
  private countBytes(key: string, allowance: Allowance, bytes: number) {
    const megabytes = bytes / 2 ** 20;
    const uses = Math.ceil(megabytes);
    this.limits.spend(key, allowance, { uses });
    if (uses - megabytes > Math.random()) this.limits.giveBack(key);
  }
}

const isNeededToSignIn = ({ collection, size }: Written) => collection === 'user' && size <= LARGEST_NEW_PROFILE;

function checkSize({ collection, isChange, size, growth }: Written, worksHere: boolean, isApproved: boolean) {
  const { largest = LARGEST, largestUnapproved = LARGEST_UNAPPROVED } = limitsOf(collection);
  const room = isChange && (worksHere || growth <= LONGEST_REPORT) ? ROOM_FOR_ANSWERS : 0;
  // What has become too large can still be cut down.
  const isTooLarge = growth > 0 && size > largest + room;
  if (isTooLarge || (!worksHere && !isApproved && size > largestUnapproved)) throw denied('This is too large.');
}

function usesOf({ collection, isChange, size, lines = 1, tables = 1 }: Written, isApproved: boolean) {
  if (collection === 'picture') return Math.ceil(size / 2 ** 20);
  // By its lines: the rest is copies of the shop's categories, and a café's guests could place five orders at a large one.
  if (collection === 'order' && !isChange) return Math.ceil(lines / BYTES_A_USE);
  const ofSize = Math.ceil(size / (isApproved ? BYTES_A_USE_ON_SCREENS : BYTES_A_USE));
  return collection === 'booking' ? Math.max(ofSize, tables) : ofSize;
}
