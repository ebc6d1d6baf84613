// The access rules say who may write what, but cannot count. So how much people write is limited here, and how large it is.
import { phoneOf } from './caller';
import { CloudError, denied } from './errors';
import type { Attempt } from './firestore/guard';
import type { Fields } from './firestore/wire';
import type { Allowance } from './functions/function';
import { DAY, HOUR, limitsOf } from './kind-limits';
import type { Limits } from './limits';
import type { Workplaces } from './sender';
import { tablesOfShop, usesOf, writtenAt, type Written } from './written';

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

/** What the disk needs for the smallest document. */
const LEAST_BYTES = 1000;
/** A guest's order is stored anew once it is checked, with copies of its shop's categories, and each line as the menu has it. */
const LEAST_BYTES_OF_ORDER = 50_000;

export interface Visit extends Attempt {
  project: string;
  /** What strangers are counted by. */
  address: string;
}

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
    this.count(visit, writtenAt(path, visit.stored(path), after));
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
    this.countStrangersBytes(visit, shop, written);
    const { project, address } = visit;
    const { collection, list, isChange, isBelowShop, tables = 0 } = written;
    const { added, changed, growsWithHouse } = limitsOf(collection);
    const house = tablesAt(shop, visit) / FEWEST_TABLES;
    // What people name themselves counts together.
    const kind = !shop && isBelowShop && !added ? 'anything' : collection;
    const [what, allowance = USUAL] = isChange ? [`${kind} changed`, changed] : [kind, added];
    const place = shop ? `${shop} ${list}` : NO_SHOP;
    const uses = usesOf(written, !!shop);
    this.limits.spend(`${project} ${address} ${place} ${what}`, multiplied(allowance, growsWithHouse ? house : 1), { uses });
    // Of a table's cart, the house has one for each table.
    this.limits.spend(`${project} ${address} ${what}`, multiplied(allowance, SHOPS_AT_MOST * house), { uses });
    if (!shop) return;
    // The tables by which a booking grows count like those of a new one.
    const grown = isChange ? Math.max(tables, 0) : 0;
    if (grown) this.limits.spend(`${project} ${address} ${place} ${kind}`, added ?? USUAL, { uses: grown });
    this.countCrowd(visit, shop, collection, isChange ? grown : uses);
  }

  private countStrangersBytes({ project, address }: Visit, shop: string | undefined, { collection, isChange, size, growth }: Written) {
    const isPicture = collection === 'picture';
    const isNewOrder = collection === 'order' && !isChange;
    const bytes = Math.max(size, isNewOrder ? LEAST_BYTES_OF_ORDER : LEAST_BYTES);
    const all = `${project} ${address} bytes of ${isPicture ? 'pictures' : 'documents'}`;
    this.countBytes(all, MEGABYTES, bytes);
    this.countBytes(`${all} over time`, isPicture ? MEGABYTES_OF_PICTURES_IN_A_WEEK : MEGABYTES_IN_A_DAY, bytes);
    if (shop || isPicture) return;
    const pile = collection === 'user' ? 'profiles' : 'the rest';
    this.countBytes(`${project} ${address} bytes of ${pile} at no shop`, MEGABYTES_UNAPPROVED, Math.max(growth, LEAST_BYTES));
  }

  /** Counts it for all strangers at the shop together, or by the phone number that one of them has proved. */
  private countCrowd(visit: Visit, shop: string, collection: string, uses: number) {
    const { project, caller } = visit;
    const { crowd, added } = limitsOf(collection);
    if (!crowd || !added || uses <= 0) return;
    const phone = phoneOf(caller);
    if (phone) return this.limits.spend([project, shop, collection, phone].join(' '), added, { uses });

    const tables = tablesAt(shop, visit);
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

const tablesAt = (shop: string | undefined, { stored }: Visit) => Math.max(shop ? tablesOfShop(stored(`list/${shop}`)) : 0, FEWEST_TABLES);

const multiplied = ({ times, minutes, thenHourly = 0 }: Allowance, by: number): Allowance => ({
  times: Math.ceil(times * by),
  minutes,
  thenHourly: Math.ceil(thenHourly * by),
});

const isNeededToSignIn = ({ collection, size }: Written) => collection === 'user' && size <= LARGEST_NEW_PROFILE;

function checkSize({ collection, isChange, size, growth }: Written, worksHere: boolean, isApproved: boolean) {
  const { largest = LARGEST, largestUnapproved = LARGEST_UNAPPROVED } = limitsOf(collection);
  const room = isChange && (worksHere || growth <= LONGEST_REPORT) ? ROOM_FOR_ANSWERS : 0;
  // What has become too large can still be cut down.
  const isTooLarge = growth > 0 && size > largest + room;
  if (isTooLarge || (!worksHere && !isApproved && size > largestUnapproved)) throw denied('This is too large.');
}
