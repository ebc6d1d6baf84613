import { collectionPath, docIn } from './paths';
import type { Query } from './query';
import type { Stamp } from './stamp';

/** `qrlink/{id}`: what the code for "/q/{id}" opens. A link without a document has expired. */
export interface QrLink {
  shopkey: string;
  shopname?: string | null;
  /** A table number or "takeaway"; the queue kiosk's link has none. */
  do?: string;
  /** Names a takeaway link in lists and in the scan counts. */
  desc?: string;
  /** Categories shown through this link although they are hidden. */
  displayCategory?: { category: string; slug: string }[];
  /** The link and the number of the table that this one is merged into. */
  mergeTableKey?: string;
  mergeTableNo?: string;
  mergedDate?: Stamp;
  createdDate?: Stamp;
  createdBy?: string;
  /** These two mark the queue kiosk's link. */
  type?: 'queuesystem-qr';
  createdate?: Stamp;
  title?: string;
  /** Comma list of the only categories shown. */
  specificCategoryToDisplay?: string;
  /** A question that the cart asks before it takes the order. */
  custom?: RequiredInfo;
  /** The id of the link that it has replaced. */
  renewed?: string;
}

export const qrLinksPath = collectionPath<QrLink>('qrlink');
export const qrLinkPath = (id: string) => docIn(qrLinksPath, id);

/** The id names the shop, so that no other can take over a printed code. */
export const newQrLinkId = (shopkey: string, random: string) => `${shopkey}_${random}`;

/** How often a link was opened, under the link's id. The spellings are as stored. */
interface QrScans {
  count: number;
  lastScanedDate: Stamp;
  desc: string;
  shopnanme?: string | null;
}

export const qrScansPath = (shopkey: string) => collectionPath<QrScans>('ananlytics', shopkey, 'performance');

export const allQrScans: Query<QrScans> = { collection: collectionPath<QrScans>('performance'), group: true };

interface RequiredInfo {
  /** The question. */
  label: string;
  /** The answer field's placeholder and input type. */
  inputholder?: string;
  inputmode?: string;
  /** Stands before the answer in the order's note. */
  tag?: string;
}

export const qrLinksOf = (shopkey: string): Query<QrLink> => ({
  collection: qrLinksPath,
  where: [['shopkey', '==', shopkey]],
  orderBy: ['do'],
});
