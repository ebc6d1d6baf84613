import { deleteField, type Doc, environment, type Writes } from '#platform';
import { newQrLinkId, qrAddress, type QrLink, qrLinkPath, qrLinksOf } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import type { RegisterPage } from '../../register.page';
import { MOST_ENTRIES, tableEntries, targetOf } from './table-list';

export type Link = Doc<QrLink>;

const FILL_IN = 'Fill the table number in this field.';

export const addressOf = (linkId: string) => environment.appWebOrigin + qrAddress(linkId);

export const unmerged = () => ({ mergeTableKey: deleteField(), mergeTableNo: deleteField() });

/** The shop's links as the server has them. A failure is told, and answers nothing. */
export async function readLinks({ db, shopkey, messages, heldInView }: RegisterPage): Promise<Link[] | undefined> {
  try {
    return await heldInView.latest('links', db.list(qrLinksOf(shopkey), { serverOnly: true }));
  } catch (error) {
    tellFailure(messages, 'The QR codes did not load.', error);
    return undefined;
  }
}

export async function writeLinks({ db, messages }: RegisterPage, ifStored: string, fill: (writes: Writes) => void) {
  try {
    tellIfQueued(messages, await db.batch(fill), ifStored);
  } catch (error) {
    tellFailure(messages, 'The QR codes were not changed.', error);
  }
}

export function addLink(
  { db, shopkey, shopoptions }: RegisterPage,
  writes: Writes,
  link: Partial<QrLink>,
  id = newQrLinkId(shopkey, db.newId()),
) {
  writes.set(qrLinkPath(id), { shopkey, shopname: shopoptions.name ?? null, ...link });
}

/** The links that stay, and whose tables are merged into one that goes. */
export const mergedInto = (links: Link[], going: Link[]) =>
  links.filter(link => !going.includes(link) && going.some(({ id }) => id === link.data.mergeTableKey));

export function deleteLinks(writes: Writes, links: Link[], going: Link[]) {
  for (const { id } of mergedInto(links, going)) writes.update(qrLinkPath(id), unmerged());
  for (const { id } of going) writes.delete(qrLinkPath(id));
}

async function askEntries(page: RegisterPage, question: { header: string; message: string; ok: string }, ifEmpty: string) {
  const check = (text: string) => !!tableEntries(text) || `Please enter at most ${MOST_ENTRIES} tables at once.`;
  const typed = await page.ask(messages => messages.prompt({ ...question, field: { placeholder: 'eg) 1,2-3,5-10' }, check }));
  const entries = tableEntries(typed ?? '') ?? [];
  if (typed !== undefined && !entries.length) page.presentToast(ifEmpty);
  return entries;
}

export async function generateQRCode(page: RegisterPage) {
  const question = { header: 'Generate QR List', message: `${FILL_IN} (t,tb,tg available)`, ok: 'Generate' };
  const entries = await askEntries(page, question, 'Canceled to generate QR Code.');
  if (entries.length)
    await writeLinks(page, 'Generated QR Code(s).', writes => entries.forEach(entry => addLink(page, writes, targetOf(entry))));
}

export async function removeQRCode(page: RegisterPage) {
  const entries = await askEntries(page, { header: 'Remove QR List', message: FILL_IN, ok: 'Remove' }, 'Canceled to remove QR Code.');
  const question = { header: 'Remove Double Check', message: 'Are you sure to remove these QR list?', ok: 'Remove' };
  const links = entries.length > 0 && (await page.ask(messages => messages.confirm(question))) && (await readLinks(page));
  if (!links) return;
  // Older links hold their table as a number.
  const going = links.filter(({ data }) => entries.includes(String(data.do)));
  await writeLinks(page, 'Removed the QR Code list.', writes => deleteLinks(writes, links, going));
}

export async function getQRlist(page: RegisterPage) {
  const links = await readLinks(page);
  if (!links) return;
  const value = links.map(({ id, data }) => `${data.do}${data.desc ? `(${data.desc})` : ''}\n${addressOf(id)}`).join('\n');
  await page.ask(messages =>
    messages.form({
      header: 'Generate QR List',
      message: FILL_IN,
      cssClass: 'wide textarea_size3',
      fields: { list: { type: 'textarea', value } },
      buttons: ['Close'],
    }),
  );
}
