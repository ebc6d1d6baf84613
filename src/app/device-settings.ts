import type { GeoPosition, WrongCodes } from '#records';

/** How many contact messages may still be sent, and when the last one went (ms). */
export interface ContactLimit {
  num: number;
  time: number | null;
}

/** Where the shop list looks for shops. */
export interface LocationSetting {
  /** "currentloc" for the device's position; anything else is a saved place. */
  type: string;
  /** Kilometres. */
  range: number;
  address?: string | null;
  lat?: number | null;
  lng?: number | null;
  position?: GeoPosition;
}

/** The state that new orders are moved to: "2" preparing, "3" ready, "0" done. */
export type AutoConfirmMode = '2' | '3' | '0';

export interface ReceiptOptions {
  integratedReceipt: boolean;
  merchantCopy: boolean;
  refundMerchantCopy?: boolean;
}

export interface TyroPairing {
  mid: string | null;
  tid: string | null;
  integrationKey: string | null;
}

/** The fields of `gv` that come from the device's storage, with their values when nothing is stored. */
export class DeviceSettings {
  contact: { name: string; contact: string }[] = [];
  contactlimit: ContactLimit = { num: 3, time: null };
  locsetting: LocationSetting = { type: 'currentloc', range: 9 };
  /** Saved places, newest first. */
  loclist: LocationSetting[] = [];
  /** The version skipped at the update prompt. */
  skipver: string | null = null;
  /** False and null are off. */
  autoorderconfirm: AutoConfirmMode | false | null = null;
  /** Minutes of preparing as a text; null is as soon as possible. */
  autoorderconfirmTime: string | null = null;
  /** The push topics by which this device refuses notices: "rej_co", "rej_so". */
  notireject: string[] = [];
  /** Names of the printer records that this device uses. */
  receiptPrintSelected: string | null = null;
  docketPrintSelected: string | null = null;
  tyrosetting: ReceiptOptions = { integratedReceipt: false, merchantCopy: false };
  tyroID: TyroPairing = { mid: null, tid: null, integrationKey: null };
  /** Receipt options and terminal at the platform's own card-terminal service. */
  adsetting: ReceiptOptions = { integratedReceipt: false, merchantCopy: false };
  adyID: { tid: string | null } = { tid: null };
  /** Card payments are keyed in by hand. */
  manualEFTPOS = false;
  eftPOS: 'tyro' | 'servora' | null = null;
  /** Typed on a screen for guests since the last right one. */
  wrongExitCodes: WrongCodes | null = null;
}
