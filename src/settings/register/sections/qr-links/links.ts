/*
 * Helpers for QR links: ordering them by table, and queueing writes that keep merged tables free
 * of links to deleted ones.
 */
import { deleteField, type Doc, type Writes } from '#platform';
import { type QrLink, qrLinkPath } from '#records';

export type Link = Doc<QrLink>;

/**
 * Numeric comparison puts table 2 before table 10.
 */
export const byTable = (a: Link, b: Link) => String(a.data.do).localeCompare(String(b.data.do), 'en', { numeric: true });

export const unmerged = () => ({ mergeTableKey: deleteField(), mergeTableNo: deleteField() });

/** The links that stay, and whose tables are merged into one that goes. */
export const mergedInto = (links: Link[], going: Link[]) =>
  links.filter(link => !going.includes(link) && going.some(({ id }) => id === link.data.mergeTableKey));

/**
 * `links` must be the full list, or a merged table outside it would keep the key of a deleted
 * link. If 5 is merged into 3 and 3 goes, 5 loses both merge fields.
 */
export function deleteLinks(writes: Writes, links: Link[], going: Link[]) {
  for (const { id } of mergedInto(links, going)) writes.update(qrLinkPath(id), unmerged());
  for (const { id } of going) writes.delete(qrLinkPath(id));
}
