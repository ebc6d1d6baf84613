/*
 * Lets the person tick QR links in a list and renew, save, transfer or delete them, working on the
 * register page that is passed in. `manageQRlist` reads the links, shows the list, reads them
 * again and hands the ticked ones to the chosen action. Actions that change links get the full
 * list as well, since tables merged into a ticked link may not be ticked themselves.
 */
import { newQrLinkId, qrLinkPath, slugOf } from '#records';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../../register.page';
import { readTypedShop } from '../typed-shop';
import { addLink, addressOf, deleteLinks, generateQRCode, type Link, mergedInto, readLinks, unmerged, writeLinks } from './links';
import { makeDate } from './table-list';

/** A link whose code is shown under the sections. */
export interface ExportedLink {
  key: string;
  tblno: string;
  url: string;
}

/** `chosen` are some of `links`. */
type Action = (page: RegisterPage, chosen: Link[], links: Link[]) => Promise<unknown>;

/**
 * The keys must match the button texts in `manageQRlist_alert` exactly, because the answer is
 * looked up by its text.
 */
const actions: Record<string, Action> = { Renew: renewQR, 'Save as image': saveQRimage, Transfer: transferQR, Delete: deleteQR };

const byTable = (a: Link, b: Link) => String(a.data.do).localeCompare(String(b.data.do), 'en', { numeric: true });

export async function manageQRlist(page: RegisterPage, selectAll = false): Promise<unknown> {
  const listed = await readLinks(page);
  // `answer` is also empty when the links could not be read, and then no list is shown.
  const answer = listed && (await manageQRlist_alert(page, listed.toSorted(byTable), selectAll));
  if (!answer) return undefined;
  const { button, chosen } = answer;
  if (button === 'Generate') return generateQRCode(page);
  // Besides "Generate", the button without an action is the one that ticks or clears the list. It
  // opens the list again with the ticks turned round.
  if (!actions[button]) return manageQRlist(page, !selectAll);
  if (!chosen.length) return page.presentToast('No QR selected');

  // The list may have been open for long.
  const links = await readLinks(page);
  // Only ids are carried over from the list, so a link deleted meanwhile drops out. `filter` makes
  // a new array, and the sort leaves `links` in its order.
  return links && actions[button](page, links.filter(({ id }) => chosen.includes(id)).sort(byTable), links);
}

function manageQRlist_alert(page: RegisterPage, links: Link[], checked: boolean) {
  const options = links.map(({ id, data }) => ({ label: `${data.do}: ${id}${data.desc ? ` (${data.desc})` : ''}`, value: id, checked }));
  const forLinks = ['Generate', 'Renew', 'Save as image', 'Transfer', { text: 'Delete', role: 'destructive' } as const];
  // Without links there is nothing to tick, so just "Generate" and "Cancel" remain.
  const buttons = [...(links.length ? [checked ? 'Deselect All' : 'Select All', ...forLinks] : ['Generate']), 'Cancel'];
  return page.ask(messages =>
    messages.chooseManyAnd({ header: 'Select QR key to manage', cssClass: 'wide two-columns', options, buttons }),
  );
}

/** One commit, so that no table is left without a link. Tables that are merged into a renewed one follow it. */
function renewQR(page: RegisterPage, chosen: Link[], links: Link[]) {
  // The new ids are fixed before the writes are filled, since merged tables and new links must use
  // the same ones. If 3 is merged into 7 and 7 is renewed, 3 gets the new id of 7 as its
  // mergeTableKey.
  const successors = new Map(chosen.map(({ id }) => [id, newQrLinkId(page.shopkey, page.db.newId())]));
  return writeLinks(page, 'Renewed QR Code(s).', writes => {
    for (const { id, data } of mergedInto(links, chosen))
      writes.update(qrLinkPath(id), { mergeTableKey: successors.get(data.mergeTableKey!) });
    // A table that is renewed itself was left out above, because its old link is deleted here.
    for (const { id, data } of chosen) {
      writes.delete(qrLinkPath(id));
      addLink(page, writes, { do: String(data.do) }, successors.get(id));
    }
  });
}

function deleteQR(page: RegisterPage, chosen: Link[], links: Link[]) {
  return writeLinks(page, 'Removed the QR Code list.', writes => deleteLinks(writes, links, chosen));
}

/** Merges end, or guests of one shop would order at a table of the other. */
async function transferQR(page: RegisterPage, chosen: Link[], links: Link[]) {
  const count = `${chosen.length} QRs`;
  const values = await page.askValues({
    header: 'Transfer QR',
    subHeader: count,
    message: 'Please enter shopkey that you want to transfer',
    fields: { shopkey: { label: 'Shopkey', placeholder: 'shopkey' } },
    ok: 'Check',
  });
  // A closed dialog passes undefined on, and without a shop found the transfer ends before the
  // confirmation.
  const target = await readTypedShop(page, values?.shopkey);
  if (!target) return;
  const header = `from ${page.shopoptions.name} To ${target.data.name}`;
  if (!(await page.ask(messages => messages.confirm({ header, message: `Transfer ${count}`, ok: 'Confirm' })))) return;
  await writeLinks(page, `Transferred ${count}.`, writes => {
    for (const { id } of mergedInto(links, chosen)) writes.update(qrLinkPath(id), unmerged());
    // The links keep their ids and only change shop. Merges are cleared on them as well as on the
    // tables that stay behind.
    for (const { id } of chosen) writes.update(qrLinkPath(id), { shopkey: target.id, shopname: target.data.name ?? null, ...unmerged() });
  });
}

/** A browser drops downloads that follow each other too quickly. */
const BETWEEN_FILES_MS = 150;

async function saveQRimage(page: RegisterPage, chosen: Link[]) {
  // Set before the first file, so the codes are shown even if saving stops halfway.
  page.qrlist = chosen.map(({ id, data }) => ({ key: id, tblno: String(data.do), url: addressOf(id) }));
  try {
    for (const link of page.qrlist) {
      // Files are saved one after the other, and closing a share sheet skips the rest.
      if (!(await saveimgfunc(page, link))) break;
      await page.held.wait('next file', BETWEEN_FILES_MS);
    }
    if (page.shell.native) page.presentToast('Please save images on servora web version');
  } catch (error) {
    tellFailure(page.messages, 'The images were not saved.', error);
  }
}

/** False when the person has closed the share sheet. */
async function saveimgfunc({ shell, shopoptions: shop }: RegisterPage, { tblno, url }: ExportedLink) {
  // Loaded on demand, so the code that draws images is fetched only when one is saved.
  const { qrJpeg } = await import('#ui/qr-code');
  const name = `${shop.namelower || slugOf(shop.name)}_table_${tblno}_${makeDate(new Date())}`;
  return shell.outside.saveFile(await qrJpeg(url, name, tblno), 'Select a save method');
}
