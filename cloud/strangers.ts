import { plainShopkey } from '#records';
import { CloudError, denied } from './errors';
import { parseFieldPath, valueAt } from './firestore/field-path';
import type { Attempt, Guard } from './firestore/guard';
import { sizeOf } from './firestore/value-parser';
import { numberOf } from './firestore/values';
import type { Fields } from './firestore/wire';
import type { Allowance } from './functions/function';
import { isId } from './input';
import type { Limits } from './limits';

/** What one address may add to a shop where its people do not work. Twenty phones in a café that order at once share one. */
const ALLOWANCES: Partial<Record<string, Allowance>> = {
  order: { times: 30, minutes: 10 },
  booking: { times: 30, minutes: 60 },
  /** Staff can delete none, and each look at the calendar fetches them all. */
  'booking changed': { times: 60, minutes: 60 },
  /**
   * Each rings the shop's tills, and anybody can call for any table. All guests on a restaurant's Wi-Fi call less. Whoever uses this up there
   * keeps the others from calling, so it must not be for long.
   */
  tablecall: { times: 40, minutes: 10 },
  'tablecall changed': { times: 60, minutes: 10 },
  /** What guests put into one table's shared cart. With more than 3,000 in two sittings (`SharedCarts`), nobody could read it. */
  item: { times: 60, minutes: 10 },
  /** Accounts are free, and an order need not cost much. But it has to be paid, and a campus shares an address: a refused review takes its tip along. */
  review: { times: 30, minutes: 24 * 60 },
  /** Six reports hide one for good, and accounts to report from are free. */
  'review changed': { times: 20, minutes: 24 * 60 },
  /** New shops. */
  list: { times: 10, minutes: 60 },
  /** Administrators read these one by one, and somebody's request to be deleted may be among them. */
  enquiry: { times: 30, minutes: 24 * 60 },
  wishstore: { times: 30, minutes: 24 * 60 },
  /** By the megabyte. A new shop's menu has three hundred, each with its thumbnail. */
  picture: { times: 600, minutes: 60 },
  // Jobs go through all of these that are open.
  tenders: { times: 100, minutes: 60 },
  bill: { times: 100, minutes: 60 },
  'tenders changed': { times: 300, minutes: 60 },
  'bill changed': { times: 300, minutes: 60 },
};
/** For any other kind of document, and for changes. A hundred phones that look at the menu count a hundred scans. */
const USUAL: Allowance = { times: 1000, minutes: 10 };
/** So many times that at all shops together, or a machine could fill the disk by naming one after the other. */
const SHOPS_AT_MOST = 5;

const BYTES_A_USE = 20_000;
/** Of the usual things at a shop, such as a guest's change of an order. They are small, and all the shop's screens fetch them. */
const BYTES_OF_USUAL_THINGS = 5000;
/** The megabytes of all that one address writes, or the disk would be full in a day, or in a week. */
const MEGABYTES: Allowance = { times: 300, minutes: 60 };
const MEGABYTES_IN_A_DAY: Allowance = { times: 1000, minutes: 24 * 60 };
/** Of it, what is in no approved shop, pictures aside. A new menu has one or two, and jobs and lists go through all that piles up there. */
const MEGABYTES_OF_NO_SHOP: Allowance = { times: 50, minutes: 24 * 60 };
/** Of a document's path, in tables and indexes. It may have 1,500 characters. */
const KEY_COPIES = 7;
/** What the disk needs for the smallest document. */
const LEAST_BYTES = 1000;
/** The check stores a guest's own order anew, with copies of its shop's categories. */
const LEAST_BYTES_OF_ORDERS = 50_000;
/** And each line as the menu has it: a guest's may only name the dish. */
const LEAST_BYTES_OF_LINES = 450;

/** Of what staff write, pictures too. They could fill the disk in minutes, and then no shop could store anything. */
const MEGABYTES_OF_STAFF_IN_A_DAY: Allowance = { times: 5000, minutes: 24 * 60 };
/** At one shop: its owner can take on thirty accounts. */
const MEGABYTES_OF_ALL_STAFF_IN_A_DAY: Allowance = { times: 15_000, minutes: 24 * 60 };

/** Bytes of a document, in a shop that nobody has approved. Whatever is worked out there takes time by its size, and others wait. */
const LARGEST_OF_NO_SHOP = 50_000;
/**
 * The same where many are read at once. Each change of a waiting list has all its parties of two days read, of a booking its whole day,
 * of an order all payments and bills that name it, and each scan of a member's code their roster of three days.
 */
const LARGEST: Partial<Record<string, number>> = {
  /** The shop itself: with forty tables and thirty categories, its owner could not finish setting it up. */
  list: 100_000,
  waitinglist: 5000,
  Roster: 5000,
  booking: 5000,
  tenders: 5000,
  bill: 20_000,
  picture: Infinity,
};

/**
 * In any shop: that of staff may have more words, but a waiter could stop the whole cloud for seconds at each change, or end it, with a day of
 * large bookings or a line of large parties.
 */
const LARGEST_OF_ALL: Partial<Record<string, number>> = {
  waitinglist: 5000,
  Roster: 50_000,
  booking: 10_000,
  /** A terminal's receipts are the longest part. */
  tenders: 30_000,
  /** Each of twenty people who share one evenly has a copy of its sixty lines, and a terminal's receipt. No document may be larger. */
  bill: 2 ** 20,
  /** The largest that guests can place, and what staff add to it. */
  order: 300_000,
  /** Reports: each change of a sale has those of its days read. A thousand bills with a Sunday's surcharge and a card fee come to 700,000. */
  daily: 900_000,
  /** Shops: customers' searches read many, and would fail for all. One with eighty tables and sixty categories has 200,000. */
  list: 300_000,
  /** Visitors of a shop's page read the newest in one go. */
  review: 20_000,
  /** Guests' orders have most of the shop's read. */
  qrlink: 10_000,
  /** What is a table's party's, and ends with it: a new code found no room in a full document. */
  tableOrder: 5000,
  tableTimer: 5000,
  tablecall: 5000,
  flexgroupcat: 20_000,
  /** Dishes. A set menu has copies of all options of the eighty that can be chosen for it. */
  menu: 200_000,
  /** Read with nearly every request of its person. */
  user: 200_000,
  picture: Infinity,
};
/** Of anything else. A megabyte of nulls takes twenty on the disk, and everybody waits while they are read. */
const LARGEST_ON_DISK = 1_500_000;
/** Bytes beyond that for what answers it: a shop's reply, or a stranger's report. Else a review of the full size could have neither. */
const ROOM_FOR_ANSWERS = 5000;
const REPORT = 100;

const NO_SHOP = '-';

/** Where documents name their shop. */
const SHOPKEYS = ['shopkey', 'detail.shopkey', 'shop.shopkey', 'shopID'].map(parseFieldPath);

export interface Visit extends Attempt {
  project: string;
  /** The caller's. */
  address: string;
}

interface Written {
  collection: string;
  /** The collection's path, where one shop has many. */
  list?: string;
  isChange?: boolean;
  isBelowShop?: boolean;
  shopkey: string | undefined;
  /** In bytes. */
  size: number;
  growth?: number;
  /** Of an order's lines, in bytes. */
  lines?: number;
}

const ORDERED = parseFieldPath('detail.item');

const linesIn = (fields: Fields | undefined) => {
  const lines = fields && valueAt(fields, ORDERED);
  const count = lines && 'arrayValue' in lines ? (lines.arrayValue.values?.length ?? 0) : 0;
  return lines ? Math.max(sizeOf({ lines }), count * LEAST_BYTES_OF_LINES) : 1;
};

const textAt = (fields: Fields | undefined, at = SHOPKEYS) => {
  const found = fields && at.map(path => valueAt(fields, path)).find(value => value && 'stringValue' in value);
  return found && 'stringValue' in found ? found.stringValue : undefined;
};

/** Of what the app writes, the text on the disk is at most thrice as long. A null has one byte, and takes twenty-six there. */
const sizeOnDisk = (path: string, fields: Fields | undefined) =>
  fields ? Math.max(sizeOf(fields), JSON.stringify(fields).length / 3) + KEY_COPIES * path.length : 1;

/** With any other status a device sends its write again and again, and all its later ones wait behind that. */
const tooMuch = (error: unknown) =>
  error instanceof CloudError ? denied(`Too much was written from your network. ${error.message}`) : error;

/** The access rules say who may write what, but cannot count. So what people write who do not belong to the shop is counted here. */
export class Strangers {
  constructor(
    private readonly guard: Guard,
    private readonly limits: Limits,
  ) {}

  countWrite(visit: Visit, path: string, after: Fields | undefined) {
    const [root, key] = path.split('/');
    const before = visit.stored(path);
    const shopkey = ['list', 'report', 'ananlytics'].includes(root) ? key : textAt(after ?? before);
    const collection = path.split('/').at(-2)!;
    const isBelowShop = path.split('/').length > 2;
    const size = sizeOnDisk(path, after);
    this.count(visit, {
      collection,
      list: path.slice(0, path.lastIndexOf('/')),
      // Whoever deletes what is not there has added nothing.
      isChange: !!before || !after,
      isBelowShop,
      shopkey,
      size,
      growth: size - sizeOnDisk(path, before),
      lines: linesIn(after),
    });
  }

  countPicture(visit: Visit, shopkey: string | undefined, size: number) {
    this.count(visit, { collection: 'picture', shopkey, size });
  }

  /** The approved shop for which the caller works now. Nothing for a stranger, who works for none, nor for the platform. */
  crewOf(attempt: Attempt): string | undefined {
    const shop = this.approvedShop(attempt);
    return this.worksAt(attempt, shop) ? shop : undefined;
  }

  /** The caller's own unless one is named. Anybody can have a shop that is not approved, so it is like none. */
  private approvedShop({ caller, stored }: Attempt, named?: string) {
    const shopkey = plainShopkey((named ?? (caller.kind === 'user' && textAt(stored(`user/${caller.uid}`)))) || '');
    const status = isId(shopkey) ? stored(`list/${shopkey}`)?.['status'] : undefined;
    return status && numberOf(status) ? shopkey : NO_SHOP;
  }

  /** Just those who work for the shop may read this, or for the platform. Anybody can name a shop of theirs like none. */
  private worksAt(attempt: Attempt, shop: string) {
    const path = shop === NO_SHOP ? 'wishstore/any' : `list/${shop}/private/roles`;
    return attempt.caller.kind === 'owner' || this.guard.mayGet({ ...attempt }, path);
  }

  private count(
    visit: Visit,
    { collection, list = collection, isChange, isBelowShop, shopkey: named, size, growth = size, lines = 1 }: Written,
  ) {
    const { project, address } = visit;
    const shop = this.approvedShop(visit, named);
    const worksHere = this.worksAt(visit, shop);
    const room = isChange && (worksHere || growth <= REPORT) ? ROOM_FOR_ANSWERS : 0;
    if (growth > 0 && size > (LARGEST_OF_ALL[collection] ?? LARGEST_ON_DISK) + room) throw denied('This is too large.');
    if (worksHere) return this.countStaff(visit, shop, growth);
    if (shop === NO_SHOP && size > (LARGEST[collection] ?? LARGEST_OF_NO_SHOP)) throw denied('This is too large.');
    // In a shop of their own people make up the collections' names.
    const kind = shop === NO_SHOP && isBelowShop && !(collection in ALLOWANCES) ? 'anything' : collection;
    const what = isChange ? `${kind} changed` : kind;
    const { times, minutes } = ALLOWANCES[what] ?? USUAL;
    const bytesOfThing = shop === NO_SHOP || what === 'order' ? BYTES_A_USE : BYTES_OF_USUAL_THINGS;
    try {
      const bytes = Math.max(size, what === 'order' ? LEAST_BYTES_OF_ORDERS : LEAST_BYTES);
      this.countBytes(`${project} ${address} bytes`, MEGABYTES, bytes);
      this.countBytes(`${project} ${address} bytes a day`, MEGABYTES_IN_A_DAY, bytes);
      if (shop === NO_SHOP && collection !== 'picture')
        this.countBytes(`${project} ${address} ${NO_SHOP} bytes`, MEGABYTES_OF_NO_SHOP, bytes);
      // The rest of an order is copies of the shop's categories. With these, five orders would be all that a large shop gets from a café's guests.
      const uses = Math.ceil((what === 'order' ? lines : size) / (collection === 'picture' ? 2 ** 20 : bytesOfThing));
      this.limits.spend([project, address, shop, shop === NO_SHOP ? '' : list, what].join(' '), { times, minutes }, { uses });
      this.limits.spend([project, address, what].join(' '), { times: times * SHOPS_AT_MOST, minutes }, { uses });
    } catch (error) {
      throw tooMuch(error);
    }
  }

  /** Each person alone: by their address, whoever works at any shop could keep all tills on a café's network from storing anything. */
  private countStaff({ project, caller }: Visit, shop: string, growth: number) {
    if (growth <= 0 || caller.kind !== 'user') return;
    try {
      this.countBytes(`${project} ${caller.uid} bytes of staff`, MEGABYTES_OF_STAFF_IN_A_DAY, growth);
      this.countBytes(`${project} ${shop} bytes of all staff`, MEGABYTES_OF_ALL_STAFF_IN_A_DAY, growth);
    } catch (error) {
      throw tooMuch(error);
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
