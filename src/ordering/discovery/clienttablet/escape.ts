// The hidden ways for staff: out of the tablet, and past its lock.
import { findTable } from '#records';
import { askOnce, reloadApp } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { ClienttabletPage } from './clienttablet.page';

export const ESCAPE_TAPS = 3;
const SERIES_MS = 1000;
const RELOAD_PAUSE_SECONDS = 15;

export async function countTap(page: ClienttabletPage, counter: 'escapeCount' | 'escapeCount_cat') {
  page[counter]++;
  if (page[counter] === 1) page.held.after(counter, SERIES_MS, () => (page[counter] = 0));
  if (page[counter] < ESCAPE_TAPS) return;
  page.held.release(counter);
  await openEscape(page);
}

/** "Cancel" has no role, to tell it from a tap outside: after that, the next tap on the hidden button asks again. */
async function openEscape(page: ClienttabletPage) {
  const password = {
    type: 'password',
    label: 'Password',
    placeholder: 'Password',
    attributes: { maxlength: 4, inputmode: 'decimal' },
  } as const;
  const answer = await askOnce(page.heldForGuests, 'escape', () =>
    page.messages.form({ header: 'Option', fields: { password }, buttons: [{ text: 'Cancel' }, 'Refresh', 'Exit'] }),
  );
  if (!answer) return;
  page.escapeCount = page.escapeCount_cat = 0;
  if (answer.button === 'Refresh') await reload(page);
  if (answer.button !== 'Exit') return;
  const verdict = await page.screen.verify(answer.values.password);
  if (verdict === true) await page.screen.leave();
  else if (verdict) page.presentToast(verdict);
}

async function reload(page: ClienttabletPage) {
  const seconds = Math.floor((Date.now() - page.datenow) / 1000);
  if (seconds <= RELOAD_PAUSE_SECONDS) page.presentToast(`Please retry in ${RELOAD_PAUSE_SECONDS - seconds}s`);
  else if (!(await reloadApp())) page.presentToast('Check the connection and try again.');
}

/** Nothing is written: the next change of the shop's document brings the cell's lock back. */
export async function unlockself(page: ClienttabletPage) {
  const question = { header: 'Temporary Unlock', buttons: ['Unlock'], digits: true, wrong: false, verify: page.screen.verify } as const;
  if (!(await askOnce(page.heldForGuests, 'escape', () => askPasscode(page.messages, question)))) return;
  if (findTable(page.shop().gridSet, page.tableno)) page.clientTabletLock = false;
  else page.presentToast('There is no matched tables to unlock');
}
