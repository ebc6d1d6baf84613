/*
 * Builds the addresses of a shop's check-in, booking and menu pages, and shares, copies or opens
 * them. The functions keep nothing themselves: the register page they are given supplies the shop,
 * the shell, the toasts, the navigation and the saving. Sharing uses the shell's share dialog when
 * it is native and the clipboard otherwise.
 */
import { environment } from '#platform';
import { shopAddress } from '#records';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../../register.page';

export type LinkKind = 'checkin' | 'booking' | 'shop';

function linkOf({ shopkey, shopoptions: { name = '' } }: RegisterPage, kind: LinkKind) {
  // `shared` falls back to `path`. For a shop `abc`, check-in opens and hands out `/qr/abc/no`,
  // while booking opens `/bk/abc` but hands out `/bk/abc/`.
  const {
    path,
    shared = path,
    ...words
  }: { word: string; text: string; path: string; shared?: string } = {
    checkin: { word: 'Check-in', text: `Check in and order ${name}`, path: `/qr/${shopkey}/no` },
    booking: { word: 'Booking', text: `Book now ${name}`, path: `/bk/${shopkey}`, shared: `/bk/${shopkey}/` },
    shop: { word: 'Shop', text: `See ${name} menu`, path: shopAddress(shopkey, 'Shop'), shared: shopAddress(shopkey, name) },
  }[kind];
  return { ...words, path, url: environment.appWebOrigin + shared };
}

export async function shareLink(page: RegisterPage, kind: LinkKind) {
  if (!page.shell.native) return copyLink(page, kind);
  const { text, url } = linkOf(page, kind);
  await page.shell.outside.share({ title: 'Share SERVORA', text, url, dialogTitle: 'Share with friends' });
}

async function copyLink(page: RegisterPage, kind: LinkKind) {
  const { word, url } = linkOf(page, kind);
  try {
    await page.shell.outside.copy(url);
    page.presentToast(`Copied ${word} link to clipboard`);
  } catch (error) {
    tellFailure(page.messages, 'The link was not copied.', error);
  }
}

export const moveLink = (page: RegisterPage, kind: LinkKind) => page.nav.navigateForward(linkOf(page, kind).path);

export async function saveCheckinLink(page: RegisterPage, typed: string) {
  page.saveLink = true;
  await page.save({ checkinlink: typed.trim() }, 'Check-in URL Update Success');
  page.saveLink = false;
}
