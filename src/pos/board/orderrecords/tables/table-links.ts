import { inject } from '@angular/core';
import { AppAddress } from '#app';
import { deleteField, type Doc, keepWatching, serverTime, Turns, type Writes } from '#platform';
import { PrinterService } from '#printing';
import { findTable, isSameTable, newQrLinkId, qrAddress, type QrLink, qrLinkPath, qrLinksOf } from '#records';
import { Messages, rich, tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { Floor } from '../floor/floor';
import type { CellMarks } from '../floor/rules/live-cells';
import type { ListChoice } from '../list/list-choice';

export interface TableLink extends Pick<QrLink, 'mergeTableKey' | 'mergeTableNo'> {
  tblno: string;
  key: string;
}

export const unmerged = () => ({ mergeTableKey: deleteField(), mergeTableNo: deleteField() });

const mergedInto = (links: Doc<QrLink>[], key: string) => links.filter(({ data }) => data.mergeTableKey === key);

/** The link behind each table's printed code. */
export class TableLinks extends BoardPart {
  private readonly appAddress = inject(AppAddress);
  private readonly printfunc = inject(PrinterService);

  uniqueQRlist: TableLink[] = [];
  uQRpanel_toggle = false;
  private readonly linkChanges = new Turns();

  constructor(
    readonly list: ListChoice,
    readonly floor: Floor,
  ) {
    super();
  }

  toggleUniqueQRControl() {
    this.uQRpanel_toggle = !this.uQRpanel_toggle;
  }

  getUniqueQRlist() {
    if (this.uniqueQRlist.length) this.toggleUniqueQRControl();
    this.followLinks();
  }

  /** Where the shop controls them, its links are followed from the start; otherwise once staff ask for them. */
  follow() {
    if (this.shop.POS_options?.uQRcontrol && !this.screen.held.has('table links')) this.followLinks();
    this.markMerges();
  }

  followLinks() {
    this.screen.held.open('table links', () =>
      keepWatching(this.db, qrLinksOf(this.shop.shopkey), {
        next: ({ docs, fromCache }) => {
          if (!docs.length && !fromCache) this.screen.presentToast('No unique QR list');
          this.uniqueQRlist = docs.map(({ id, data: { do: table, mergeTableKey, mergeTableNo } }) => ({
            tblno: String(table),
            key: id,
            ...(mergeTableKey && mergeTableNo && { mergeTableKey, mergeTableNo }),
          }));
          this.markMerges();
        },
      }),
    );
  }

  private markMerges() {
    const marks = new Map<string, CellMarks>();
    const add = (table: string, more: CellMarks) => marks.set(table, { ...marks.get(table), ...more });
    for (const { tblno, mergeTableKey, mergeTableNo } of this.uniqueQRlist) {
      if (!mergeTableNo || marks.get(tblno)?.mergeTableNo) continue;
      const target = String(mergeTableNo);
      const merged = { tblno: Number(tblno), name: findTable(this.floor.layout, tblno)?.name ?? '' };
      add(tblno, { mergeTableKey, mergeTableNo });
      add(target, { mergedTarget: [...(marks.get(target)?.mergedTarget ?? []), merged] });
    }
    this.floor.markCells('merges', marks);
  }

  linkOf(table: ListChoice['selectedtable']) {
    return this.uniqueQRlist.findLast(link => isSameTable(link.tblno, table));
  }

  /**
   * One commit, decided on the links as the server has them: a change that waited on this device would leave guests with
   * codes that lead elsewhere than staff believe. `change` says false when it has nothing to write. A failure is told.
   */
  changeLinks(whatFailed: string, change: (links: Doc<QrLink>[], writes: Writes) => boolean): Promise<boolean> {
    const query = qrLinksOf(this.shop.shopkey);
    return this.linkChanges.take('links', async () => {
      try {
        const links = await this.db.list(query, { serverOnly: true });
        let isChanged = false;
        await this.db.batch(writes => (isChanged = change(links, writes)));
        return isChanged;
      } catch (error) {
        tellFailure(this.messages, whatFailed, error);
        return false;
      }
    });
  }

  async generateUniqueQR() {
    const table = this.list.selectedtable;
    const { shopkey } = this.shop;
    const { uid, shopname } = this.gv.user ?? {};
    if (!table) return this.screen.presentToast('No table selected.');
    const old = this.linkOf(table);
    const message = rich`[WARNING] <br/>The current QR code will be replaced. <br/>This action cannot be undone.`;
    if (old && !(await this.confirm({ header: 'Renew QR code', message, ok: 'Renew' }))) return;

    const key = newQrLinkId(shopkey, this.db.newId());
    const isMade = await this.changeLinks('The QR code was not made.', (links, writes) => {
      const present = links.findLast(({ data }) => isSameTable(data.do, table));
      if (present?.id !== old?.key) {
        if (old) this.screen.presentToast('This QR code was changed on another device.');
        return false;
      }
      const { displayCategory, specificCategoryToDisplay, custom, title } = present?.data ?? {};
      const made = { shopkey, do: String(table), shopname: shopname ?? null, createdDate: serverTime(), createdBy: uid };
      writes.set(qrLinkPath(key), { displayCategory, specificCategoryToDisplay, custom, renewed: present?.id, title, ...made });
      if (!present) return true;
      writes.delete(qrLinkPath(present.id));
      for (const { id } of mergedInto(links, present.id)) writes.update(qrLinkPath(id), { mergeTableKey: key });
      return true;
    });
    if (!isMade) return;
    this.screen.presentToast(`Generated unique QR Code. ${key}`);
    this.getUniqueQRlist();
  }

  async terminateUniqueQR() {
    const link = this.selectedLink();
    const message = rich`[WARNING] <br/>The current QR code will be deleted. <br/>This action cannot be undone.`;
    if (!link || !(await this.confirm({ header: 'Delete QR for this table', message, ok: 'Delete' }))) return;
    await this.changeLinks('The QR code was not deleted.', (links, writes) => {
      for (const { id } of mergedInto(links, link.key)) writes.update(qrLinkPath(id), unmerged());
      writes.delete(qrLinkPath(link.key));
      return true;
    });
  }

  async printUniqueQR() {
    const link = this.selectedLink();
    if (!link) return;
    const { printer_setting, shopname } = this.shop;
    const { selectedtableName } = this.list;
    const address = (await this.appAddress.originForCodes()) + qrAddress(link.key);
    this.printfunc.printUniqueQR(printer_setting, shopname, this.gv.receiptPrintSelected, address, link.tblno, selectedtableName);
  }

  private confirm(question: Parameters<Messages['confirm']>[0]) {
    return this.screen.ask('table link', () => this.messages.confirm({ ...question, cssClass: 'warning' }));
  }

  /** Staff are told when there is none. */
  private selectedLink() {
    const link = this.linkOf(this.list.selectedtable);
    if (!link) this.screen.presentToast(this.list.selectedtable ? "Can't find matched table on QR list." : 'No table selected.');
    return link;
  }
}
