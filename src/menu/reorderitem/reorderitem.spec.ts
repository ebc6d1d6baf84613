/*
 * Opens the dialog on a café with two items, as a manager or as staff, and checks what is stored,
 * what the person is told and when it closes. The helper calls the two lifecycle methods itself,
 * in the order the component needs: the copy must be filled before its emptiness is judged.
 */
import { expect, it } from 'vitest';
import type { MenuItem } from '#records';
import { deviceOn, menuItem, projectWith, shop, user } from '#testing';
import { ReorderitemComponent } from './reorderitem.component';

async function openAs(shopowner: 'manager' | 'staff') {
  const [latte, mocha] = [menuItem(), menuItem({ name: 'Mocha', price_pickup: 5 })];
  const project = await projectWith({
    'list/cafe1': shop({ members: ['mia'] }),
    'list/cafe1/private/roles': { mia: shopowner },
    'list/cafe1/menu/latte': latte,
    'list/cafe1/menu/mocha': mocha,
    'user/mia': user({ shopkey: 'cafe1', shopowner }),
  });
  const device = await deviceOn(project, { uid: 'mia', session: true });
  const modal = device.make(ReorderitemComponent, {
    key: 'cafe1',
    menus: [
      { ...latte, id: 'latte' },
      { ...mocha, id: 'mocha' },
    ],
  });
  modal.ngOnInit();
  modal.ionViewDidEnter();
  return { project, person: device.person, modal };
}

it('stores the new order, and stays open with it when the write is refused', async () => {
  const { project, person, modal } = await openAs('manager');
  modal.autoReorder('name');
  // The second sort flips the direction to descending, so Mocha at 5 comes before the latte.
  modal.autoReorder('price');
  const allow = project.refuse('write', 'list/cafe1/menu');
  await modal.save_close();
  // A refused write leaves one toast and no closing.
  expect([person.closings, person.toasts.length]).toEqual([[], 1]);

  allow();
  await modal.save_close();
  expect(person.closings).toMatchObject([{ data: [{ id: 'mocha' }, { id: 'latte' }] }]);
  const stored = await project.db.list<MenuItem>({ collection: 'list/cafe1/menu' });
  // The latte is listed first here but holds position 1, behind mocha at 0.
  expect(stored.map(({ data }) => data.menuorder)).toEqual([1, 0]);
});

it('says that phones ignore the order for as long as they do', async () => {
  const { project, modal } = await openAs('manager');
  await expect.poll(() => modal.phonesIgnoreIt).toBe(true);
  await project.db.update('list/cafe1', { shop_options: { menusorting_aspos: true } });
  await expect.poll(() => modal.phonesIgnoreIt).toBe(false);
});

it('closes at once for staff without the right', async () => {
  // The single closing carries no data, so the opener gets no list.
  expect((await openAs('staff')).person.closings).toEqual([{}]);
});
