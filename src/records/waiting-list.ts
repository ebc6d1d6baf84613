import { collectionPath, docIn, docPath } from './paths';
import type { Stamp } from './stamp';

/** Nothing writes "recall": a second call is "call" again. "confirm" (seated) and "cancel" are final. */
export type WaitingStatus = 'wait' | 'call' | 'recall' | 'confirm' | 'cancel';

/** Who has come, and what they ask for. */
export interface WaitingParty {
  /** "+61412345678" */
  contact: string;
  adults: number;
  childs: number;
  infants: number;
  infantchair: boolean;
  /** The guest wants the shop's offers. */
  smsreceive: boolean;
  /** Only from the kiosk. */
  preferenceList?: string[];
}

/** What anybody may know of a party. */
export interface PlaceInLine {
  /** Starts at 1 every business day. */
  number: number;
  status: WaitingStatus;
  createdate: Stamp;
  confirmdate?: Stamp;
}

/** `waitinglist/{id}`: a party in a shop's queue. The id is the guest's key to the status page. */
export interface WaitingEntry extends PlaceInLine, Partial<WaitingParty> {
  shopkey: string;
  shopName?: string;
  /** "Staff", "Custormer" (spelt so), or empty. */
  cancelby?: string;
  /** Only when staff cancel. */
  canceldate?: Stamp;
  calldate?: Stamp;
  callcount?: number;
  /** Of staff's last change. By it a device knows its own when the answer was lost. */
  moveId?: string;
  /** What the cloud is to tell the party of that change by SMS. */
  notice?: 'call' | 'recall' | 'cancel' | null;
}

export const waitingListPath = collectionPath<WaitingEntry>('waitinglist');
export const waitingEntryPath = (id: string) => docIn(waitingListPath, id);

/** The shop's entries of the last two days, newest first, without names or ids. Kept by a trigger, for guests' screens. */
export const linePath = (shopkey: string) => docPath<{ parties: PlaceInLine[] }>('list', shopkey, 'line', 'parties');

/** The waiting number given out last, when, and by which zone's business day. */
export const lastNumberPath = (shopkey: string) =>
  docPath<{ number: number; at: Stamp; timeZoneId?: string }>('list', shopkey, 'line', 'last');

export type WaitMode = 'variable' | 'fixed' | 'auto' | 'off';
export type CustomerType = 'family' | 'adultonly';

export interface WaitPreference {
  name: string;
  /** Offered to guests. */
  on: boolean;
}

/** Whole years, both included. */
export interface AgeRange {
  start: number;
  end: number;
}

/** The shop's `waitconfig`. Without it the waitlist is not set up. Read it through `waitSettings`. */
export interface WaitConfig {
  createdate?: Stamp;
  updatedate?: Stamp;
  shopname?: string | null;
  shopkey?: string;
  waitIntervalWork?: WaitMode | null;
  /** Minutes. */
  timeinterval?: number | null;
  customertype?: CustomerType | '' | null;
  /** True from the first save on. */
  waitable?: boolean;
  /** Staff's switch for taking registrations. */
  waitAvailable?: boolean | null;
  waitClosedText?: string | null;
  infantChairReady?: boolean | null;
  preferences?: WaitPreference[] | null;
  /** The names of the preferences that are on. */
  preferenceList?: string[] | null;
  useSMSalert?: boolean | null;
  /** 1: a message at registration; 2: another when the party is called. */
  SMSalertLevel?: number | string | null;
  infantsAgeRange?: AgeRange | null;
  childrenAgeRange?: AgeRange | null;
  bannerurls?: string[];
  bannerpath?: string[];
  bannerCover?: boolean;
  useWaitingBoard?: boolean;
}
