/*
 * Creates, lists, renews, transfers, deletes and exports the links behind a shop's QR codes.
 * Actions on existing links start from `readLinks`, which asks the server, and changes go through
 * `writeLinks` as one batch. Both tell the person about a failure instead of throwing, so callers
 * of `readLinks` must stop on undefined. Changes that end or move links need the full list beside
 * the chosen ones, to repair tables merged into them. `qrlist` is separate state: it keeps the
 * last exported selection for display.
 */
import { inject } from '@angular/core';
import { AppAddress } from '#app';
import { type Held, Shell, type Writes } from '#platform';
import { describeTable, newQrLinkId, qrAddress, type QrLink, qrLinkPath, qrLinksOf, slugOf } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import { HubPart } from '../../hub-part';
import { readTypedShop } from '../typed-shop';
import { byTable, deleteLinks, type Link, mergedInto, unmerged } from './links';
import { makeDate, MOST_ENTRIES, tableEntries, tableOf, targetOf } from './table-list';

const FILL_IN = 'Fill the table number in this field.';

/** A browser drops downloads that follow each other too quickly. */
const BETWEEN_FILES_MS = 150;

/** The links behind the QR codes on the shop's tables. */
export class QrLinks extends HubPart {
  private readonly appAddress = inject(AppAddress);
  private readonly shell = inject(Shell);
  /** Those that were last saved as images. Their codes are shown under the sections. */
  qrlist: { key: string; tblno: string; url: string }[] = [];

  /**
   * `held` is passed in, while the other services come from `inject`, so this class must be
   * created in an injection context.
   */
  constructor(private readonly held: Held) {
    super();
  }

  async generateQRCode() {
    const question = { header: 'Generate QR List', message: `${FILL_IN} (t,tb,tg available)`, ok: 'Generate' };
    const entries = await this.askEntries(question, 'Canceled to generate QR Code.');
    // No entries means a closed dialog or an empty field; `askEntries` has already said what there
    // is to say.
    if (entries.length)
      await this.writeLinks('Generated QR Code(s).', writes =>
        entries.forEach(entry => this.addLink(writes, targetOf(entry, this.tables))),
      );
  }

  async removeQRCode() {
    const entries = await this.askEntries({ header: 'Remove QR List', message: FILL_IN, ok: 'Remove' }, 'Canceled to remove QR Code.');
    const question = { header: 'Remove Double Check', message: 'Are you sure to remove these QR list?', ok: 'Remove' };
    // The person confirms before the links are read, so the deletion works on a list fetched after
    // the answer.
    if (!entries.length || !(await this.questions.ask(messages => messages.confirm(question)))) return;
    const links = await this.readLinks();
    // Older links hold their table as a number.
    const isEntered = ({ data }: Link) => entries.some(entry => [entry, tableOf(entry, this.tables)].includes(String(data.do)));
    // The full list goes along, because `deleteLinks` must find tables that stay but are merged
    // into a removed one.
    if (links) await this.deleteQR(links.filter(isEntered), links);
  }

  private async askEntries(question: { header: string; message: string; ok: string }, ifEmpty: string) {
    // An empty list is truthy and passes this check, so it is dealt with after the dialog; only a
    // missing result brings up the message about the limit.
    const check = (text: string) => !!tableEntries(text) || `Please enter at most ${MOST_ENTRIES} tables at once.`;
    const field = { placeholder: 'eg) 1,2-3,5-10' };
    const typed = await this.questions.ask(messages => messages.prompt({ ...question, field, check }));
    const entries = tableEntries(typed ?? '') ?? [];
    // The toast is for a confirmed entry without tables. A closed dialog gives undefined and ends
    // quietly, also with an empty list.
    if (typed !== undefined && !entries.length) this.questions.presentToast(ifEmpty);
    return entries;
  }

  async getQRlist() {
    const links = await this.readLinks();
    if (!links) return;
    const origin = await this.appAddress.originForCodes();
    // Two lines for each link: the table with its description, such as "5(Terrace)", and below it
    // the full address.
    const value = links.map(({ id, data }) => `${data.do}${data.desc ? `(${data.desc})` : ''}\n${origin}${qrAddress(id)}`).join('\n');
    await this.questions.ask(messages =>
      messages.form({
        header: 'Generate QR List',
        message: FILL_IN,
        cssClass: 'wide textarea_size3',
        fields: { list: { type: 'textarea', value } },
        buttons: ['Close'],
      }),
    );
  }

  async manageQRlist(selectAll = false): Promise<unknown> {
    const listed = await this.readLinks();
    // A failed read makes `answer` undefined too, and the method ends without a dialog.
    const answer = listed && (await this.manageQRlist_alert(listed.toSorted(byTable), selectAll));
    if (!answer) return undefined;
    const { button, chosen } = answer;
    if (button === 'Generate') return this.generateQRCode();
    // Opens the list afresh with every link ticked or none, so ticks set by hand are not kept.
    if (button === 'Select All' || button === 'Deselect All') return this.manageQRlist(!selectAll);
    if (!chosen.length) return this.questions.presentToast('No QR selected');

    // The list may have been open for long.
    const links = await this.readLinks();
    if (!links) return undefined;
    // Ids that have disappeared since the list was shown drop out here. The sort works on the
    // filtered copy and decides the order of the saved images.
    const ticked = links.filter(({ id }) => chosen.includes(id)).sort(byTable);
    if (button === 'Renew') return this.renewQR(ticked, links);
    if (button === 'Save as image') return this.saveQRimage(ticked);
    if (button === 'Transfer') return this.transferQR(ticked, links);
    if (button === 'Delete') return this.deleteQR(ticked, links);
    return undefined;
  }

  private manageQRlist_alert(links: Link[], checked: boolean) {
    const options = links.map(({ id, data }) => {
      // A description wins over the name from the table layout. An empty one wins as well and then
      // shows no brackets.
      const name = data.desc ?? this.nameOf(data);
      return { label: `${data.do}: ${id}${name ? ` (${name})` : ''}`, value: id, checked };
    });
    const forLinks = ['Generate', 'Renew', 'Save as image', 'Transfer', { text: 'Delete', role: 'destructive' } as const];
    // The toggle offers the opposite of how the list was opened, and a shop without links is
    // offered just "Generate".
    const buttons = [...(links.length ? [checked ? 'Deselect All' : 'Select All', ...forLinks] : ['Generate']), 'Cancel'];
    return this.questions.ask(messages =>
      messages.chooseManyAnd({ header: 'Select QR key to manage', cssClass: 'wide two-columns', options, buttons }),
    );
  }

  /** One commit, so that no table is left without a link. Tables that are merged into a renewed one follow it. */
  private renewQR(chosen: Link[], links: Link[]) {
    // Ids are drawn up front so that merged tables and new links agree. If 3 is merged into 7 and
    // only 7 is renewed, 3 stays and points to the new id of 7.
    const successors = new Map(chosen.map(({ id }) => [id, this.newId()]));
    return this.writeLinks('Renewed QR Code(s).', writes => {
      for (const { id, data } of mergedInto(links, chosen))
        writes.update(qrLinkPath(id), { mergeTableKey: successors.get(data.mergeTableKey!) });
      // A chosen table that was merged is not updated above. Its old link goes, and the new one
      // holds only the table and the shop, so its merge and description end.
      for (const { id, data } of chosen) {
        writes.delete(qrLinkPath(id));
        this.addLink(writes, { do: tableOf(String(data.do), this.tables) }, successors.get(id));
      }
    });
  }

  private deleteQR(chosen: Link[], links: Link[]) {
    return this.writeLinks('Removed the QR Code list.', writes => deleteLinks(writes, links, chosen));
  }

  /** Merges end, or guests of one shop would order at a table of the other. */
  private async transferQR(chosen: Link[], links: Link[]) {
    const count = `${chosen.length} QRs`;
    const values = await this.questions.askValues({
      header: 'Transfer QR',
      subHeader: count,
      message: 'Please enter shopkey that you want to transfer',
      fields: { shopkey: { label: 'Shopkey', placeholder: 'shopkey' } },
      ok: 'Check',
    });
    // Without a shop for the typed key, the transfer ends here and nothing is written.
    const target = await readTypedShop(this.db, this.questions.messages, values?.shopkey);
    if (!target) return;
    const header = `from ${this.settings.shopoptions.name} To ${target.data.name}`;
    if (!(await this.questions.ask(messages => messages.confirm({ header, message: `Transfer ${count}`, ok: 'Confirm' })))) return;
    await this.writeLinks(`Transferred ${count}.`, writes => {
      for (const { id } of mergedInto(links, chosen)) writes.update(qrLinkPath(id), unmerged());
      // Each link keeps its id, so its path stays the same while shopkey and shopname change to
      // the target's.
      for (const { id } of chosen) writes.update(qrLinkPath(id), { shopkey: target.id, shopname: target.data.name ?? null, ...unmerged() });
    });
  }

  private async saveQRimage(chosen: Link[]) {
    const origin = await this.appAddress.originForCodes();
    // The display list is filled before saving starts, so it also holds links whose image was
    // never saved. The table's name is preferred to its number.
    this.qrlist = chosen.map(({ id, data }) => ({ key: id, tblno: this.nameOf(data) ?? String(data.do), url: origin + qrAddress(id) }));
    try {
      for (const { tblno, url } of this.qrlist) {
        // Each file is awaited before the next one starts, and a closed share sheet ends the loop
        // without an error.
        if (!(await this.saveimgfunc(tblno, url))) break;
        await this.held.wait('next file', BETWEEN_FILES_MS);
      }
      if (this.shell.native) this.questions.presentToast('Please save images on servora web version');
    } catch (error) {
      tellFailure(this.questions.messages, 'The images were not saved.', error);
    }
  }

  /** False when the person has closed the share sheet. */
  private async saveimgfunc(tblno: string, url: string) {
    const { shopoptions: shop } = this.settings;
    const { qrJpeg } = await import('#ui/qr-code');
    // An empty namelower falls back to the slug as well, so the file name keeps a shop part.
    const name = `${shop.namelower || slugOf(shop.name)}_table_${tblno}_${makeDate(new Date())}`;
    return this.shell.outside.saveFile(await qrJpeg(url, name, tblno), 'Select a save method');
  }

  /** The shop's links as the server has them. A failure is told, and answers nothing. */
  private async readLinks(): Promise<Link[] | undefined> {
    try {
      // The `await` is needed: a bare `return` of the promise would let a failed read slip past
      // this catch.
      return await this.questions.heldInView.latest('links', this.db.list(qrLinksOf(this.settings.shopkey), { serverOnly: true }));
    } catch (error) {
      tellFailure(this.questions.messages, 'The QR codes did not load.', error);
      return undefined;
    }
  }

  private async writeLinks(ifStored: string, fill: (writes: Writes) => void) {
    try {
      // `fill` only queues its writes, and `batch` commits them together. `ifStored` is the
      // message for success.
      tellIfQueued(this.questions.messages, await this.db.batch(fill), ifStored);
    } catch (error) {
      tellFailure(this.questions.messages, 'The QR codes were not changed.', error);
    }
  }

  /**
   * Read from the settings on each use, so a changed table layout counts at once.
   */
  private get tables() {
    return this.settings.shopoptions.gridSet;
  }

  private nameOf({ do: table }: QrLink) {
    return describeTable(this.tables, String(table)).name;
  }

  private newId() {
    return newQrLinkId(this.settings.shopkey, this.db.newId());
  }

  /**
   * Without an id a fresh one is drawn; `renewQR` passes its own, which merged tables already
   * refer to. Fields in `link` come last and would override those of the shop.
   */
  private addLink(writes: Writes, link: Partial<QrLink>, id = this.newId()) {
    const { shopkey, shopoptions } = this.settings;
    writes.set(qrLinkPath(id), { shopkey, shopname: shopoptions.name ?? null, ...link });
  }
}
