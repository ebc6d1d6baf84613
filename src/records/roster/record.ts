import { collectionPath, docIn } from '../paths';
import type { Stamp } from '../stamp';
import type { StoredRole } from '../user';

/** What one member was rostered for, and did, on one day. */
export interface RosterRecord {
  uid: string;
  name?: string;
  role?: StoredRole | null;
  /** Its calendar day is the record's day. It moves back to an earlier start, but stays when that shift is deleted. */
  rosterStart: Stamp;
  rosterEnd?: Stamp;
  /** Older records hold bare time texts and empty slots: read it with `shiftsOf`. */
  rosterArr?: (ShiftEntry | string | null)[];
  attendedDate?: Stamp;
  finishedDate?: Stamp;
  qrScanned?: boolean;
  /** A manager has typed the worked hours. */
  modified?: boolean;
  /** In hours. The next two are the same in whole hours and minutes. */
  breaktime?: number | null;
  break_hours?: number | null;
  break_mins?: number | null;
  holiday?: boolean;
}

export interface ShiftEntry {
  /** "AM 9:00 ~ PM 5:30". Midnight's hour is 0; an end before the start lies on the next day. */
  time: string;
  memo?: string;
  startdate?: Stamp | Date;
}

export const rosterPath = (shopkey: string) => collectionPath<RosterRecord>('list', shopkey, 'Roster');
export const rosterRecordPath = (shopkey: string, id: string) => docIn(rosterPath(shopkey), id);

/** Two devices that begin the same member's day, "2026-03-04", meet in one record. */
export const dayRecordId = (uid: string, date: string) => `${date}_${uid}`;

export interface CodeUser {
  uid: string;
  name: string;
  role: StoredRole | null;
}

/** Its id is the code: whoever knows it can start or finish work, once. */
export interface AttendanceCode {
  createdBy: CodeUser;
  createdDate: Stamp;
  updatedDate: Stamp | null;
  expiredDate: Stamp | null;
  expired: true | null;
  scannedBy?: CodeUser[];
  /** That scan could not record any work. */
  refused?: true;
  shopkey: string;
}

export const attendanceCodesPath = (shopkey: string) => collectionPath<AttendanceCode>('list', shopkey, 'QRcode');

/** A printed code lasts longer only on the device that printed it. */
export const CODE_SECONDS = { shown: 60, printed: 180 } as const;
