import { collectionPath, docIn } from './paths';
import type { Stamp } from './stamp';
import type { StoredRole } from './user';

export const BookingState = { pending: 1, confirmed: 0, amendRequested: 2, cancelRequested: 3, cancelled: -1 } as const;
export type BookingState = (typeof BookingState)[keyof typeof BookingState];

/** `booking/{id}`. Whoever knows the id may read, amend and cancel it, so only the guest and the shop learn it. */
export interface Booking {
  shopkey: string;
  shopname?: string;
  state: BookingState;
  bookingdate: BookingDate;
  name?: string;
  contact?: string;
  email?: string;
  note?: string;
  adults?: number;
  children?: number;
  createdDate?: Stamp;
  bookby?: BookedBy;
  /** Where a booking takes one table: its number, its name if that differs, and its most and fewest guests. */
  table?: number | string;
  tableName?: string;
  bookablePeople?: number | null;
  minimumPeople?: number | null;
  /** Where it may take several. */
  tablelist?: BookedTable[];
  /** Dollars, without the processing fee. The platform pays it out, so only the functions write it. */
  depositamount?: number;
  /** Staff have taken the deposit off a bill or given it back. */
  depositUsed?: DepositUse;
  /** Staff have closed this time to further bookings. */
  type?: 'block';
  checkedIn?: boolean;
  /** When its guest has cancelled it. */
  cancelDate?: Stamp;
  /** The time for which it stood before its guest changed it. */
  movedFrom?: number;
  /** When its date was changed last. */
  movedDate?: Stamp;
  /** The shop's reply to the note. */
  noteConfirmText?: string | null;
}

export type KeyedBooking = Booking & { key: string };

/** Times are the instant at which a clock at UTC+10 shows the booked wall time, wherever the shop is: see `#records/bookings`. */
export interface BookingDate {
  /** "Sat 5 Jul, 6:30 pm" */
  text?: string;
  value: number;
  /** Without it the booking lasts the shop's `timerange`. */
  endvalue?: number;
}

/** Who submitted the booking last. */
interface BookedBy {
  uid: string | null;
  name: string | null;
  shopmember?: boolean;
  /** Of a guest's last amendment. By it his device knows its own when the answer was lost, and the cloud no move by staff. */
  amendId?: string;
}

export interface DepositUse {
  /** By it a device knows its own mark when the answer was lost: tills may share an account, and so a name. */
  id: string;
  time: Stamp;
  /** The name of whoever marked it. */
  by: string | null;
}

export interface BookedTable {
  tblno: number | string;
  name: string;
  minimumPeople?: number;
  bookablePeople?: number;
}

export const bookingsPath = collectionPath<Booking>('booking');
export const bookingPath = (key: string) => docIn(bookingsPath, key);

/** The shop's `bookingOption`. Times are texts such as "17:30". Older shops hold some numbers as they were typed. */
export interface BookingOptions {
  /** Closed to guests; staff still book. */
  bookingDisable?: boolean;
  bookableList?: (BookableRange | null)[];
  /** How long a booking lasts. */
  timerange?: string;
  /** A time holds `totalPeople` adults, and nobody chooses a table. */
  tablebookingOff?: boolean;
  totalPeople?: number | string;
  noKids?: boolean;
  messageTop?: string;
  messageBtm?: string;
  /** Days from today: the first that is offered, and the first that no longer is. */
  bookableDateStart?: number | string;
  bookableDateEnd?: number | string;
  /** The most tables of one booking; 0 is one. */
  tableMultiSelectable?: number | string;
  onDeposit?: boolean | null;
  messageDeposit?: string;
  /** Dollars for each person. */
  amountDeposit?: number | string | null;
  /** Stored only. */
  depositStartPax?: number | string | null;
  bookByDay?: boolean | null;
  /** Sunday first. */
  bookableListByDay?: BookableDay[];
  /** Guests choose one of the slots; otherwise any half hour, and nothing is ever full. */
  useBooktime?: boolean;
  hasGuestLimit?: boolean;
  countAdultsAndChildren?: boolean;
  /** 0 is no limit. */
  minGuest?: number;
  maxGuest?: number;
  hidePeopleCount?: boolean;
  lastUpdated?: BookingOptionsStamp | null;
}

export interface BookableRange {
  /** From slot to slot; `rangeHour` and `rangeMin` are its parts. */
  timerange?: string | null;
  rangeHour?: number | null;
  rangeMin?: number | null;
  start?: string | null;
  /** No slot starts at or after it. */
  end?: string | null;
  /** `start` and `end` as they were picked, on a date that means nothing. Null for an end that was never picked. */
  startdate?: string | null;
  enddate?: string | null;
  timelist?: BookableSlot[];
}

/** Only `time` is read: the room that a slot has is counted for each day. */
interface BookableSlot {
  time: string;
  booked?: boolean;
  bookableCount?: number;
}

interface BookableDay {
  data?: (BookableRange | null)[];
}

export interface BookingOptionsStamp {
  name: string;
  uid: string | null;
  role: StoredRole | null;
  localtime: Stamp;
  servertime: Stamp;
}
