import { expect, it } from 'vitest';
import { AuthDataService } from '#app';
import { dayNames, type MenuItem, type OptionSet } from '#records';
import { menuItem } from '#testing';
import { dailyoptApply } from '../promotions/slides';
import { annOn, cafeWith, storedCafe } from '../screens.fixture';
import { PviewsettingPage } from './pviewsetting.page';

const onTuesdays = (costs: Partial<OptionSet>): OptionSet => ({
  type: 'daily',
  items: [],
  days: dayNames.map(name => ({ name, checked: name === 'Tue' })),
  ...costs,
});

it.each<[Partial<MenuItem>, number, number | undefined]>([
  [{ options: [onTuesdays({ addtionalcost_dinein: -2 })] }, 2, 10],
  [{ options: [onTuesdays({ addtionalcost_dinein: -2 })] }, 3, undefined],
  [{ options: [onTuesdays({ addtionalcost_dinein: -2 }), onTuesdays({ addtionalcost_dinein: -1.1 })] }, 2, 10.9],
  [{ price_dinein: 0, options: [onTuesdays({ addtionalcost: -3, addtionalcost_dinein: -2 })] }, 2, 9],
])('prices an item of $12 by its daily options, case %#', (fields, weekday, price) =>
  expect(dailyoptApply(menuItem({ price_pickup: 12, ...fields }), weekday)).toBe(price),
);

const latte = { id: 'latte', data: menuItem() };
const usual = { title: 'Welcome', type: 'usual', default: true, menus: [latte, { id: 'gone', data: menuItem({ name: 'Gone' }) }] };

async function openSettings() {
  const project = await cafeWith({ promotionScreenArr: [usual] }, { 'list/cafe1/menu/latte': latte.data });
  const device = await annOn(project);
  return { project, device, person: device.person, page: device.make(PviewsettingPage) };
}

it('asks for time and items, keeps all after a refused save, and drops deleted items', async () => {
  const { project, person, page } = await openSettings();
  await page.ngOnInit();
  page.newTitle = 'Lunch Special';
  page.addpromotion();
  await page.save();
  await Promise.all([page.addhours(page.entries[1]), person.pick('PM 11:00', 'AM 1:00')]);
  await page.save();
  page.toggleItem(page.entries[1], page.menu[0]);
  const allow = project.refuse('write', 'list/cafe1');
  await page.save();
  expect(person.toasts).toEqual([
    'Please set all of promotion time',
    'Please set at least one menu of each promotions',
    expect.stringContaining('not saved'),
  ]);

  allow();
  await page.save();
  expect((await storedCafe(project)).promotionScreenArr).toMatchObject([
    { menus: [latte] },
    { type: 'lunchspecial', timestr: 'PM 11:00~AM 1:00', time: { end: { value: '1:00' } }, menus: [latte] },
  ]);
});

it('saves nothing with a menu that the server has not given', async () => {
  const { project, device, page } = await openSettings();
  await device.db.get('list/cafe1/menu/latte');
  await device.db.setConnected(false);
  await page.ngOnInit();
  await page.save();
  await device.db.setConnected(true);
  await device.db.delivered();
  expect([page.menuState, (await storedCafe(project)).promotionScreenArr]).toEqual(['failed', [usual]]);
});

it('keeps the promotions that another owner has saved meanwhile, as long as there is room', async () => {
  const { project, device, person, page } = await openSettings();
  const special = (title: string) => ({ title, type: title, time: null, timestr: 'AM 9:00~AM 11:00', menus: [latte] });
  const titles = async () => (await storedCafe(project)).promotionScreenArr?.map(({ title }) => title);
  await page.ngOnInit();
  const elsewhere = ['Brunch', 'Lunch', 'Tea'].map(special);
  await project.db.update('list/cafe1', { promotionScreenArr: [{ ...usual, title: 'Hello' }, ...elsewhere] });
  await expect.poll(() => device.get(AuthDataService).shopdata?.promotionScreenArr).toHaveLength(4);

  page.entries.push(special('Dinner'), special('Supper'));
  await page.save();
  expect([person.toasts, await titles()]).toEqual([[expect.stringContaining('at most 5')], ['Hello', 'Brunch', 'Lunch', 'Tea']]);

  page.removepromotion(page.entries[2]);
  await page.save();
  expect(await titles()).toEqual(['Hello', 'Dinner', 'Brunch', 'Lunch', 'Tea']);
});
