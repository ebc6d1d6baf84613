// The short order numbers that a device hands out by itself.
import { deviceKeys } from '#app';
import type { AddorderPage } from './addorder.page';

async function rangeOf({ storage }: AddorderPage) {
  const range = await storage.get(deviceKeys.shortno);
  return range?.start || range?.end ? { ...range, current: range.current || range.start } : undefined;
}

export async function offerNumber(page: AddorderPage) {
  // Only shows the current number. The range moves on in takeNumber, so an offer that is not taken
  // uses up nothing.
  if (!page.useshortno) page.shortno = (await rangeOf(page))?.current;
}

export async function takeNumber(page: AddorderPage) {
  if (page.takenum) return page.presentToast('You have taken the number already.');
  // Set before the first await, so a second tap during the read stops at the check above.
  page.takenum = true;
  const range = await rangeOf(page);
  if (!range) return;
  page.shortno = range.current;
  // After the end it starts over: in a range of 1 to 99, 99 is followed by 1.
  page.storage.save(deviceKeys.shortno, { ...range, current: range.current < range.end ? range.current + 1 : range.start });
}
