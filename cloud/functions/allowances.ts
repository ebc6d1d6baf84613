// How often strangers may do what they could harm others by, and nobody undoes with a tap. Everything that is counted stands here.

/** So many times within any stretch of so many minutes, at all shops together unless it says otherwise. */
export interface Allowance {
  times: number;
  minutes: number;
  atEachShop?: true;
}

const HOUR = 60;
const DAY = 24 * HOUR;

export const ALLOWANCES = {
  // A secret is guessed. By address; passwords on a device that the account knows, and codes at an approved shop's till, apart.
  /** Four digits take a week. A wedding's guests on one Wi-Fi mistype some thirty. */
  'wrong table codes': { times: 60, minutes: HOUR },
  'wrong TV pins': { times: 60, minutes: HOUR },
  /** Right ones too: older links are numbers in a row. */
  'opt-out links': { times: 60, minutes: HOUR },
  /** Right ones too: each number tells whether it has an account. */
  'searches for a person': { times: 60, minutes: HOUR },
  'wrong passwords': { times: 60, minutes: DAY },
  /** Each code has five tries besides. */
  'wrong phone codes': { times: 60, minutes: DAY },
  'wrong gift card codes': { times: 60, minutes: DAY },
  'wrong voucher codes': { times: 60, minutes: DAY },
  /** By the card's number, whoever asks: they have three digits. */
  'wrong codes of a gift card': { times: 20, minutes: DAY },

  // Money is spent.
  /** By number: nobody proves that it is theirs. */
  'waitlist texts to a number': { times: 20, minutes: DAY },
  /** More than a door sees. */
  'waitlist texts': { times: 1000, minutes: DAY, atEachShop: true },
  /** By address. Each campaign texts them all. */
  'numbers for offers': { times: 300, minutes: DAY, atEachShop: true },
  /** By address: a stadium shares one. */
  'phone codes': { times: 500, minutes: DAY },
  /** By address; staff of an approved shop by account. A stadium's guests have six hundred invoices sent in an interval. */
  mails: { times: 1000, minutes: HOUR },
  /** By mailbox: nobody proves that it is theirs. */
  'mails about gift cards': { times: 20, minutes: DAY },
  /** By address: maps, text AI and speech. */
  'questions to paid services': { times: 3000, minutes: DAY },
  /** By address; staff of an approved shop by account. Somebody may be trying out stolen ones. */
  'refused cards': { times: 90, minutes: 15, atEachShop: true },
  /** By member: what has been paid out already is the platform's loss. */
  refunds: { times: 60, minutes: HOUR },
  /** Each goes to thousands. */
  campaigns: { times: 5, minutes: DAY, atEachShop: true },
  /** By driver: shops cook as soon as one has accepted. */
  'accepted deliveries': { times: 15, minutes: HOUR },

  // The shop's screens are buried. By address.
  /** One for each thirty dishes and lines of notes. Where tables have codes, by table. */
  'unpaid orders': { times: 100, minutes: 10, atEachShop: true },
  'table calls': { times: 100, minutes: 10, atEachShop: true },
  /** On staff's phones, besides the boards. */
  'rings of table calls': { times: 100, minutes: 10, atEachShop: true },
  /** New or changed: one for each table or four people. */
  bookings: { times: 100, minutes: DAY, atEachShop: true },
  'waiting parties': { times: 60, minutes: HOUR, atEachShop: true },
  'registered visits': { times: 200, minutes: 10, atEachShop: true },
  /** By address and table. */
  "shares in a table's cart": { times: 60, minutes: 10, atEachShop: true },
  'new shops': { times: 10, minutes: HOUR },
  /** A campus shares an address. */
  reviews: { times: 30, minutes: DAY },
  'votes for a shop': { times: 30, minutes: DAY },
  enquiries: { times: 30, minutes: DAY },
  'wishes for a shop': { times: 30, minutes: DAY },
  'new TVs': { times: 30, minutes: DAY },
  /** By what it is about: each time would put it back on the boards. */
  'notices to staff': { times: 1, minutes: DAY, atEachShop: true },

  // The cloud is kept from others. By address.
  /** And orders before they are checked: one for each thirty lines. */
  writes: { times: 3000, minutes: 10 },
  'new accounts': { times: 500, minutes: HOUR },
  'megabytes of pictures': { times: 1000, minutes: DAY },
  'megabytes of all else': { times: 300, minutes: HOUR },
} satisfies Record<string, Allowance>;

export type Counted = keyof typeof ALLOWANCES;

export interface Limits {
  /**
   * Counts one use, or so many, or fails with RESOURCE_EXHAUSTED when there is no room for them. `whose` is the address, number or whatever else
   * it is counted by. The shop is for the log where it is not counted at each one.
   */
  spend(what: Counted, shopkey?: string, whose?: string, uses?: number): void | Promise<void>;
  /** Judges a guess at a secret, unless there were too many wrong ones. One after the other, so that thousands sent at once gain nothing. */
  guess<Found>(
    what: Counted,
    shopkey: string | undefined,
    whose: string,
    judge: () => Found | Promise<Found>,
    isRight?: (found: Found) => boolean,
  ): Promise<Found>;
}

/** As how many whole ones so many bytes count: what is smaller counts only once in so many times. */
export const megabytesOf = (bytes: number) => Math.floor(bytes / 2 ** 20 + Math.random());
