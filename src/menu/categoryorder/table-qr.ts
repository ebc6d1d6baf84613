import { arrayRemove, arrayUnion } from '#platform';
import { findTable, type QrLink, qrLinkPath, qrLinksOf, shopPath, slugOf, type TableCell, tableNumber } from '#records';
import type { CategoryorderComponent } from './categoryorder.component';
import { type CategoryEntry, type Renames, storedSlug } from './entries';
import { reportFailure } from './failure';

// Table codes name a category as it is stored. A new name reaches them together with the items.

export type KeyedLink = QrLink & { key: string };

export const displays = (link: QrLink, entry: CategoryEntry) => !!link.displayCategory?.some(({ slug }) => slug === storedSlug(entry));

const isTakeaway = (link: QrLink) => link.do === 'takeaway';

/** The link's categories under their new names; nothing when none of them is renamed. */
export function renamedDisplay({ displayCategory }: QrLink, renames: Renames): QrLink['displayCategory'] {
  if (!displayCategory?.some(({ slug }) => renames.has(slug))) return undefined;
  return displayCategory.map(shown => {
    const category = renames.get(shown.slug);
    return category ? { category, slug: slugOf(category) } : shown;
  });
}

function labelOf(link: QrLink, gridSet?: TableCell[] | null): string {
  if (isTakeaway(link)) return link.desc ? `takeaway ${link.desc}` : 'takeaway';
  const cell = findTable(gridSet, link.do);
  return cell?.name && String(cell.name) !== String(cell.tblno) ? `[${link.do}] - ${cell.name}` : `Table.${link.do}`;
}

/** Tables by their number, then the takeaway codes. */
export async function loadQrLinks(manager: CategoryorderComponent) {
  const place = (link: QrLink) => tableNumber(link.do) ?? Number.MAX_SAFE_INTEGER;
  try {
    const links = await manager.db.list(qrLinksOf(manager.key));
    manager.qrLinks = links.map(({ id, data }) => ({ ...data, key: id })).sort((a, b) => place(a) - place(b));
    for (const entry of manager.entries) manager.getQRcategory(entry);
  } catch (error) {
    reportFailure(manager, 'The table QR codes did not load.', error);
  }
}

export async function switchQrCategories(manager: CategoryorderComponent, individualQRcategory: boolean) {
  manager.individualQRcategory = individualQRcategory;
  try {
    await manager.db.update(shopPath(manager.key), { individualQRcategory });
  } catch (error) {
    manager.individualQRcategory = !individualQRcategory;
    return reportFailure(manager, 'The switch was not saved.', error);
  }
  if (individualQRcategory && !manager.qrLinks) await loadQrLinks(manager);
}

export async function chooseTables(manager: CategoryorderComponent, entry: CategoryEntry) {
  if (!manager.qrLinks) await loadQrLinks(manager);
  const links = manager.qrLinks;
  if (!links) return;
  const ticked = await manager.messages.chooseMany({
    header: 'Set Category for Table QR',
    subHeader: entry.name,
    message: links.length ? undefined : 'This shop has no table QR codes yet.',
    cssClass: 'wide',
    ok: 'Confirm',
    options: links.map(link => ({
      label: labelOf(link, manager.shop?.gridSet),
      value: link.do,
      checked: displays(link, entry),
      disabled: isTakeaway(link),
    })),
  });
  const changed = ticked && links.filter(link => !isTakeaway(link) && ticked.includes(link.do) !== displays(link, entry));
  if (!changed?.length) return;
  try {
    await flipDisplay(manager, changed, entry);
  } catch (error) {
    reportFailure(manager, 'The table QR codes were not changed.', error);
  }
  manager.getQRcategory(entry);
}

/** Adds and removes single entries, so that what another device set for the same table stays. */
async function flipDisplay(manager: CategoryorderComponent, links: KeyedLink[], entry: CategoryEntry) {
  const added = { category: entry.storedName, slug: storedSlug(entry) };
  await manager.db.batch(writes => {
    for (const { key, displayCategory } of links) {
      const present = (displayCategory ?? []).filter(({ slug }) => slug === added.slug);
      writes.update(qrLinkPath(key), { displayCategory: present.length ? arrayRemove(...present) : arrayUnion(added) });
    }
  });
  for (const link of links) {
    const others = (link.displayCategory ?? []).filter(({ slug }) => slug !== added.slug);
    link.displayCategory = displays(link, entry) ? others : [...others, added];
  }
}
