// The access rules say who may write what, but cannot count. So how large a document is, and how much strangers write, is limited here.
import { plainShopkey, TOO_MANY_TRIES } from '#records';
import { denied, isOverLimit } from './errors';
import { parseFieldPath, valueAt } from './firestore/field-path';
import type { Attempt } from './firestore/guard';
import { fromFields } from './firestore/plain';
import { textOf } from './firestore/texts';
import { sizeOf } from './firestore/value-parser';
import { numberOf } from './firestore/values';
import type { Fields } from './firestore/wire';
import { type Counted, megabytesOf } from './functions/allowances';
import { LEAST_BYTES_OF_ORDER, usesOfUnpaid } from './functions/ordering/orders/count-order';
import { isId } from './input';
import type { Limits } from './limits';
import { shopkeyIn, type Workplaces } from './sender';

/** The bytes of one document, whoever writes it. Many are read at once, and everybody waits for that. */
const LARGEST = new Map(
  Object.entries({
    bill: 2 ** 20,
    booking: 10_000,
    checkin: 20_000,
    daily: 900_000,
    flexgroupcat: 20_000,
    item: 100_000,
    list: 300_000,
    menu: 200_000,
    order: 300_000,
    performance: 5000,
    qrlink: 10_000,
    review: 20_000,
    Roster: 50_000,
    tablecall: 5000,
    tableOrder: 5000,
    tableTimer: 5000,
    tenders: 30_000,
    user: 200_000,
    waitinglist: 5000,
  }),
);
const LARGEST_OF_ALL = 2 ** 20;
/** For what answers it, such as a shop's reply or a stranger's report. */
const ROOM_FOR_CHANGES = 1.25;
const LARGEST_NEW_PROFILE = 2000;
/** What the disk needs for the smallest document. */
const LEAST_BYTES = 1000;

/** What a stranger's new document counts as, and for some a changed one too. All the rest are writes. */
const NEW = new Map<string, Counted>([
  ['order', 'unpaid orders'],
  ['item', "shares in a table's cart"],
  ['checkin', 'registered visits'],
  ['list', 'new shops'],
  ['wannaOrderHere', 'votes for a shop'],
  ['enquiry', 'enquiries'],
  ['wishstore', 'wishes for a shop'],
  ['androidtv', 'new TVs'],
]);
const NEW_OR_CHANGED = new Map<string, Counted>([
  ['booking', 'bookings'],
  ['tablecall', 'table calls'],
  // Six reports hide one for good, and accounts to report from are free.
  ['review', 'reviews'],
]);
/** Whoever works at a shop counts like anybody: these are no shop's. */
const FOR_PLATFORM = ['enquiry', 'wishstore', 'androidtv'];

const ADULTS_AT_A_TABLE = 4;
const [ADULTS, TABLES] = ['adults', 'tablelist'].map(parseFieldPath);

export interface Visit extends Attempt {
  project: string;
  /** What strangers are counted by. */
  address: string;
}

export class WriteLimits {
  constructor(
    private readonly workplaces: Workplaces,
    private readonly limitsOf: (project: string) => Limits,
    private readonly hasRoom: () => boolean,
  ) {}

  /** Counts a document that is about to be written or deleted, or refuses that. */
  countWrite(visit: Visit, path: string, after: Fields | undefined) {
    const before = visit.stored(path);
    const segments = path.split('/');
    const collection = segments.at(-2)!;
    const size = after ? sizeOnDisk(after) : 0;
    const grows = size > (before ? sizeOnDisk(before) : 0);
    // What has become too large can still be cut down.
    if (grows && size > (LARGEST.get(collection) ?? LARGEST_OF_ALL) * (before ? ROOM_FOR_CHANGES : 1)) throw denied('This is too large.');

    const ofShop = ['list', 'report', 'ananlytics'].includes(segments[0]) ? segments[1] : shopkeyIn(after ?? before);
    const named = FOR_PLATFORM.includes(collection) ? '' : ofShop;
    const shop = this.workplaces.approvedShop(visit, named);
    if (this.workplaces.worksAt(visit, shop)) return;
    const isNeededToSignIn = collection === 'user' && size <= LARGEST_NEW_PROFILE;
    if (grows && !isNeededToSignIn && !this.hasRoom()) throw denied('The cloud has no room left.');
    const limits = this.limitsOf(visit.project);
    refusing(() => {
      const isNewOrder = collection === 'order' && !before;
      const bytes = Math.max(size, isNewOrder ? LEAST_BYTES_OF_ORDER : LEAST_BYTES);
      limits.spend('megabytes of all else', shop, visit.address, megabytesOf(bytes));
      if (!shop && this.hasFounded(visit, named)) return;
      const what = (after && (NEW_OR_CHANGED.get(collection) ?? (before ? undefined : NEW.get(collection)))) ?? 'writes';
      const whose = collection === 'item' ? `${visit.address} ${segments.slice(2, -2).join('/')}` : visit.address;
      // All that is no approved shop counts as one: people can name any number of others.
      limits.spend(what, shop, whose, usesOf(what, after));
    });
  }

  countPicture(visit: Visit, shopkey: string | undefined, size: number) {
    const shop = this.workplaces.approvedShop(visit, shopkey);
    if (this.workplaces.worksAt(visit, shop)) return;
    if (!this.hasRoom()) throw denied('The cloud has no room left.');
    refusing(() => this.limitsOf(visit.project).spend('megabytes of pictures', shop, visit.address, megabytesOf(size)));
  }

  /** Whether they work at the shop, which waits for approval. Anybody can have one, so there the megabytes count. */
  private hasFounded(visit: Visit, named = '') {
    const shopkey = plainShopkey(named);
    return isId(shopkey) && this.workplaces.worksAt(visit, shopkey);
  }
}

/** Of what the app writes, the text on the disk is at most thrice as long. A null has one byte, and takes twenty-six there. */
const sizeOnDisk = (fields: Fields) => Math.max(sizeOf(fields), textOf(fields).length / 3);

function usesOf(what: Counted, fields: Fields | undefined) {
  if (!fields) return 1;
  if (what === 'unpaid orders') return usesOfUnpaid(fromFields(fields));
  if (what !== 'bookings') return 1;
  const tables = valueAt(fields, TABLES);
  const listed = tables && 'arrayValue' in tables ? (tables.arrayValue.values?.length ?? 0) : 0;
  return Math.max(1, listed, Math.ceil((numberOf(valueAt(fields, ADULTS)) || 0) / ADULTS_AT_A_TABLE));
}

/** With any other status a device sends its write again and again, and all its later ones wait behind that. */
function refusing(count: () => void) {
  try {
    count();
  } catch (error) {
    throw isOverLimit(error) ? denied(TOO_MANY_TRIES) : error;
  }
}
