import { inject } from '@angular/core';
import { arrayRemove, arrayUnion, Database } from '#platform';
import { findTable, type QrLink, qrLinkPath, qrLinksOf, type Shop, shopPath, type TableCell, tableNumber } from '#records';
import { type Dragged, followDrag } from '#ui/editing';
import { type CategoryEntry, type Exclusion, storedSlug, takeTypedName, toggleForAll } from './entries';
import type { LoadedItem } from './manager-inputs';
import { managerMessages, reportFailure } from './messages';

type KeyedLink = QrLink & { key: string };

const isTakeaway = (link: QrLink) => link.do === 'takeaway';

const displays = (link: QrLink, entry: CategoryEntry) => !!link.displayCategory?.some(({ slug }) => slug === storedSlug(entry));

function labelOf(link: QrLink, gridSet?: TableCell[] | null): string {
  if (isTakeaway(link)) return link.desc ? `takeaway ${link.desc}` : 'takeaway';
  const cell = findTable(gridSet, link.do);
  return cell?.name && String(cell.name) !== String(cell.tblno) ? `[${link.do}] - ${cell.name}` : `Table.${link.do}`;
}

/** The categories in work: their order, names and alerts, and who sees or discounts them. */
export class Categories {
  private readonly db = inject(Database);
  private readonly messages = managerMessages();

  /** The shop's key. */
  key = '';
  /** The shop's document as it was last read. */
  shop?: Shop;
  menus: LoadedItem[] = [];
  /** The first read of the shop has not ended yet. */
  loading = true;

  entries: CategoryEntry[] = [];
  /** Stored categories that the opener left out. They are not shown, but follow when a group or a limit is renamed or removed. */
  unlisted: CategoryEntry[] = [];
  namingBlocked = false;
  orderingBlocked = false;

  /** Table codes may display categories that are hidden otherwise. */
  individualQRcategory = false;
  /** The codes of the tables. They name a category as it is stored: a new name reaches them together with the items. */
  qrLinks?: KeyedLink[];

  get everyEntry() {
    return [...this.entries, ...this.unlisted];
  }

  doReorder(event: Dragged) {
    followDrag(this.entries, event);
    if (event.detail.from !== event.detail.to) this.namingBlocked = true;
  }

  catenameedit(entry: CategoryEntry) {
    entry.typedName = entry.name;
  }

  /** Whether the typed name was taken. */
  cateeditdone(entry: CategoryEntry): boolean {
    this.orderingBlocked = true;
    const taken = takeTypedName(entry);
    if (!taken) this.messages.toast('Category name should be 2 characters at least');
    return taken;
  }

  toggleVision(entry: CategoryEntry) {
    const lastShown = entry.visible && !this.entries.some(other => other !== entry && other.visible);
    if (lastShown) this.messages.toast('at least one category should be shown');
    else entry.visible = !entry.visible;
  }

  toggleDiscount = (entry?: CategoryEntry) => this.toggleExclusion('nodiscount', entry);
  toggleSurcharge = (entry?: CategoryEntry) => this.toggleExclusion('nosurcharge', entry);

  private toggleExclusion(exclusion: Exclusion, entry?: CategoryEntry) {
    toggleForAll(entry ? [entry] : this.entries, exclusion);
  }

  addAlert(entry: CategoryEntry) {
    entry.alert = { type: 'information', title: '', message: '' };
    entry.alertOpened = true;
  }

  /** An alert that is closed without a word in it goes away. */
  toggleAlert(entry: CategoryEntry) {
    entry.alertOpened = !entry.alertOpened;
    if (!entry.alertOpened && !entry.alert?.title && !entry.alert?.message) delete entry.alert;
  }

  async removeAlert(entry: CategoryEntry) {
    if (!(await this.messages.confirm({ header: 'Delete Alert', message: entry.alert?.title ?? '', ok: 'Delete' }))) return;
    delete entry.alert;
    delete entry.alertOpened;
  }

  getQRcategory(entry: CategoryEntry) {
    entry.hasIndividualCategory = this.qrLinks?.some(link => displays(link, entry));
  }

  /** Tables by their number, then the takeaway codes. */
  async loadQrLinks() {
    const place = (link: QrLink) => tableNumber(link.do) ?? Number.MAX_SAFE_INTEGER;
    try {
      const links = await this.db.list(qrLinksOf(this.key));
      this.qrLinks = links.map(({ id, data }) => ({ ...data, key: id })).sort((a, b) => place(a) - place(b));
      for (const entry of this.entries) this.getQRcategory(entry);
    } catch (error) {
      reportFailure(this.messages, 'The table QR codes did not load.', error);
    }
  }

  async toggleCategoryForQR(individualQRcategory: boolean) {
    this.individualQRcategory = individualQRcategory;
    try {
      await this.db.update(shopPath(this.key), { individualQRcategory });
    } catch (error) {
      this.individualQRcategory = !individualQRcategory;
      return reportFailure(this.messages, 'The switch was not saved.', error);
    }
    if (individualQRcategory && !this.qrLinks) await this.loadQrLinks();
  }

  async setIndividualQRcategory(entry: CategoryEntry) {
    if (!this.qrLinks) await this.loadQrLinks();
    const links = this.qrLinks;
    if (!links) return;
    const ticked = await this.messages.chooseMany({
      header: 'Set Category for Table QR',
      subHeader: entry.name,
      message: links.length ? undefined : 'This shop has no table QR codes yet.',
      cssClass: 'wide',
      ok: 'Confirm',
      options: links.map(link => ({
        label: labelOf(link, this.shop?.gridSet),
        value: link.do,
        checked: displays(link, entry),
        disabled: isTakeaway(link),
      })),
    });
    const changed = ticked && links.filter(link => !isTakeaway(link) && ticked.includes(link.do) !== displays(link, entry));
    if (!changed?.length) return;
    try {
      await this.flipDisplay(changed, entry);
    } catch (error) {
      reportFailure(this.messages, 'The table QR codes were not changed.', error);
    }
    this.getQRcategory(entry);
  }

  /** Adds and removes single entries, so that what another device set for the same table stays. */
  private async flipDisplay(links: KeyedLink[], entry: CategoryEntry) {
    const added = { category: entry.storedName, slug: storedSlug(entry) };
    await this.db.batch(writes => {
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
}
