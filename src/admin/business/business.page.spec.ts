/*
 * Runs BusinessPage against a prepared project and a simulated person. The tests cover paging and
 * search, switches and status changes with a refused write, and adding a shop to the user's own
 * list. Each starts from openList, which signs in an administrator.
 */
import { expect, it } from 'vitest';
import { deviceOn, type Prepared, projectWith } from '#testing';
import { BusinessPage } from './business.page';

async function openList(documents: Prepared) {
  const project = await projectWith({ 'user/ada': { admin: true, developer: true }, ...documents });
  const device = await deviceOn(project, { uid: 'ada', session: true });
  const page = device.make(BusinessPage);
  return { project, page, person: device.person, ids: () => page.blist.map(row => row.id) };
}

it('pages through shops that were changed at the same moment, and searches by words', async () => {
  // Gives shop10 to shop44, all with the same lastupdate, so the id has to decide the order
  // between them.
  const keys = Array.from({ length: 35 }, (_, at) => `shop${at + 10}`);
  const shops = keys.map(key => [`list/${key}`, { status: 0, orderVote: key < 'shop12', lastupdate: new Date(0), searchKeyword: [key] }]);
  const { page, ids } = await openList(Object.fromEntries(shops));
  await page.changeDataType('recent');
  expect(ids()).toHaveLength(30);
  await page.loadMore();
  // The first page brings 30 and the second the last 5; this further call must add nothing twice.
  await page.loadMore();
  expect(ids()).toEqual(keys.toReversed());

  await page.changeDataType('po');
  expect(ids()).toEqual(['shop10', 'shop11']);
  // Upper case and the double space check that the text is split into words and matched without
  // regard to case.
  page.searchstr = 'SHOP20  shop30';
  await page.changeDataType('search');
  expect(ids()).toEqual(['shop20', 'shop30']);
});

it('approves a shop, and takes back a switch that is refused', async () => {
  const { project, page, person } = await openList({ 'list/a': { status: 0, orderVote: true } });
  await page.changeDataType('0');
  // updatestate waits for a choice, so the tap has to run alongside it; awaiting it first would
  // never end.
  await Promise.all([page.actions.updatestate(page.blist[0]), person.tap('6) Open')]);
  await page.actions.apppay(page.blist[0]);
  // Until an administrator switches it on, a new shop takes no cards in the app.
  expect(await project.db.get('list/a')).toEqual({ status: 6, appPayable: true });

  project.refuse('write', 'list/a');
  await page.actions.deliveryToggle(page.blist[0]);
  // The switch was absent and counted as on, so the refused change to false must end at true
  // again.
  expect(page.blist[0].data).toMatchObject({ status: 6, appPayable: true, deliverable: true });
  expect(person.toasts).toEqual(['Status set Open', 'The switch was not changed. The server refused the change.']);
});

it("puts a shop on a developer's own list only with a role", async () => {
  const { project, page, person } = await openList({ 'list/a': { name: 'A', status: 1 } });
  await page.changeDataType('1');
  const adding = page.actions.addtoshoplist(page.blist[0]);
  // Confirming without a role must not finish the dialog; the second Confirm, after the tick,
  // does.
  await person.tap('Confirm');
  await person.tick('Manager');
  await person.tap('Confirm');
  await adding;
  expect(await project.db.get('user/ada')).toMatchObject({ shoplist: [{ shopkey: 'a', shopname: 'A', role: 'manager' }] });
});
