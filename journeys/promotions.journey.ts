/*
 * Adds a promotion in the office while a TV already shows the shop's slides, and checks that both
 * the stored list and the TV have it right. The title is typed through the browser's own input
 * protocol, because the composing of a Korean syllable can't be reproduced by filling in the
 * field. The TV is opened first and not reloaded, so the new dish has to reach it by itself.
 */
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { staffAtCafe } from './board-steps';
import { openWorld } from './open-world';
import { button, sees, tap } from './steps';

it("a promotion whose name is typed in Korean is added once, by its whole name, and reaches the shop's TV", async () => {
  const world = await openWorld();
  staffAtCafe(world);
  world.documents.update('user/staff', { shopowner: 'manager' });
  const tv = await world.open('/pview', { as: 'staff', screen: { width: 1280, height: 720 } });
  const office = await world.open('/pviewsetting', { as: 'staff', screen: 'tablet' });
  await tap(office, 'Add or delete');
  await office.getByPlaceholder('New Promotion Title').click();

  // The last syllable is still being composed when Enter is pressed, which then counts twice: it ends the syllable first.
  const keys = await office.context().newCDPSession(office);
  const press = (type: 'rawKeyDown' | 'keyUp', windowsVirtualKeyCode: number) =>
    keys.send('Input.dispatchKeyEvent', { type, key: 'Enter', code: 'Enter', windowsVirtualKeyCode });
  // Commits the first part of the title. The last syllable is then held as a composition, and
  // committed by the next insertText.
  await keys.send('Input.insertText', { text: '점심 특' });
  await keys.send('Input.imeSetComposition', { text: '선', selectionStart: 1, selectionEnd: 1 });
  // Key code 229 tells the page that the input method is handling the key, so this Enter must not
  // add the promotion yet. The one with code 13 is the real Enter.
  await press('rawKeyDown', 229);
  await keys.send('Input.insertText', { text: '선' });
  await press('rawKeyDown', 13);
  await press('keyUp', 13);

  await tap(office, 'Add or delete');
  await tap(office, 'Set time');
  await tap(office, 'Ok');
  for (const number of [1, 2]) await button(office, `Latte in promotion ${number}`).click();
  await tap(office, 'Save');
  await sees(tv.locator('app-promotion-slides'), 'Welcome to the Test Cafe', 'Latte', '$5');
  // Guests can touch it, and behind it is the staff's app.
  await button(tv, 'Screen menu').click();
  await button(tv, 'Home').click();
  await sees(tv.locator('ion-alert'), 'Enter Password');
  // The exact list of titles shows both faults that typing could cause: a title without its last
  // syllable, and a second entry from the first Enter.
  expect(world.documents.get<Shop>('list/cafe1')?.promotionScreenArr?.map(({ title }) => title)).toEqual([
    'Welcome to the Test Cafe',
    '점심 특선',
  ]);
});
