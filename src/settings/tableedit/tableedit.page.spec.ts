/*
 * Covers the naming rules for tables on their own, then the edit page with a stored shop and a
 * signed-in member. The page tests read the outcome from what the pretended person saw closed and
 * from the database.
 */
import { expect, it } from 'vitest';
import { newBrick, newTable } from '#records/layout';
import { deviceOn, projectWith, shop, user } from '#testing';
import { nameError } from './table-name';
import { TableeditPage } from './tableedit.page';

/**
 * A table without a nickname, one with a nickname, and a brick, which the messages word
 * differently.
 */
const others = [newTable(12), newTable(8, 'Window'), { ...newBrick(9), name: 'Wall' }];
const UNAVAILABLE = 'Unavailable table name is entered';

// `012` is compared as the number 12 and so collides. `0` is falsy as a number, so it is treated
// as a nickname, and nobody has it. `Take Away` is matched without its space and capitals.
it.each([
  ['', ''],
  ['0', ''],
  ['15', ''],
  ['Take Away', UNAVAILABLE],
  ['uber', UNAVAILABLE],
  ['1.5', UNAVAILABLE],
  ['012', 'The table 12 already exists'],
  ['8', 'The table 8 already exists (Window)'],
  ['9', 'The table 9 already exists (Wall - brick)'],
  ['Window', 'Table with same nickname already exists. (Table. 8)'],
])('judges the name "%s"', (name, error) => {
  expect(nameError(name, others, false)).toBe(error);
});

async function editor() {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], addorder_option: { useshortno: true, onetouch: true } }),
    'user/sam': user({ shopkey: 'cafe1' }),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const item = newTable(7);
  const page = device.make(TableeditPage, { item, gridTables: [item, ...others], useshortno: true });
  page.ngOnInit();
  return { page, project, person: device.person };
}

// `save` follows the new name with no pause, so it has to judge the name itself rather than rely
// on an earlier check.
it('renumbers a table, but not to a number that is taken, however quickly it is saved', async () => {
  const { page, person } = await editor();
  page.item.name = '12';
  await page.save();
  expect([page.nameerror, person.closings]).toEqual(['The table 12 already exists', []]);
  page.item.name = '15';
  await page.save();
  expect(person.closings).toMatchObject([{ role: 'save', data: { item: { tblno: 15, name: '15' } } }]);
});

it("gives a table short numbers only in place of the shop's", async () => {
  const { page, project, person } = await editor();
  // The toggle waits for an answer, so the tap has to run alongside it; awaiting the toggle first
  // would never finish.
  const switchOn = (answer: string) => Promise.all([page.shortnoToggle({ detail: { checked: true }, target: {} }), person.tap(answer)]);
  await switchOn('Disagree');
  expect(page.item.autoshortno).toBe(false);
  await switchOn('Confirm');
  expect(page.item.autoshortno).toBe(true);
  // `onetouch` is still set, which shows that only the one option was written and not the whole
  // map.
  expect(await project.db.get('list/cafe1')).toMatchObject({ addorder_option: { useshortno: false, onetouch: true } });
});
