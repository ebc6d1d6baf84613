import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Shop, TableCell, UserProfile } from '#records';
import { menuItem, type Prepared } from '#testing';
import { developerAt, picture, pictures } from '../copy/developer.fixture';
import { DeveloperToolsService } from './developer-tools.service';

async function openTools(documents: Prepared, fields?: UserProfile) {
  const world = await developerAt(documents, fields);
  return { ...world, tools: world.device.get(DeveloperToolsService) };
}

describe('copying a shop', () => {
  const shops = {
    'list/cafe1': { name: 'Pho', namelower: 'pho', img: picture('front'), groupCategories: [{ name: 'Food', img: picture('food') }] },
    'list/cafe1/private/codes': { password_manage: '1234' },
    'list/cafe1/menu/latte': menuItem(pictures),
    'list/annex': { name: 'Annex', abn: '42' },
  };

  async function copy(typed: Record<string, string>, confirmations: number) {
    const world = await openTools(shops);
    const copying = world.tools.copyShop();
    await world.person.fill(typed);
    for (let taps = 0; taps < confirmations; taps++) await world.person.tap('Confirm');
    await copying;
    return world;
  }

  it.each([
    ['Y', 0],
    ['y', 6],
  ])('with "PATH images" %s makes a new shop with %i paths', async (keepPath, paths) => {
    const { project, person, menuOf } = await copy({ keepPath }, 3);
    const entry = (await project.db.get<UserProfile>('user/dev'))!.shoplist![1];
    const made = await project.db.get<Shop>(`list/${entry.shopkey}`);
    const stored = JSON.stringify([made, await menuOf(entry.shopkey)]);
    expect([entry, made]).toMatchObject([
      { shopname: 'Copied Pho', role: 'manager' },
      { name: 'Copied Pho', namelower: 'copiedpho' },
    ]);
    expect([stored.split('"url"').length - 1, stored.split('"path"').length - 1]).toEqual([6, paths]);
    expect(await project.db.get(`list/${entry.shopkey}/private/codes`)).toEqual({ password_manage: '1234' });
    expect(person.toasts).toEqual(['가게 복사됨: Copied Pho', '완료.']);
  });

  it.each([
    ['Y', 'Annex'],
    ['y', 'Pho'],
  ])('with overwrite %s leaves the target named %s', async (overwrite, name) => {
    const { project, menuOf } = await copy({ tokey: 'annex', overwrite }, 2);
    expect(await project.db.get('list/annex')).toMatchObject({ name, abn: '42' });
    expect(await menuOf('annex')).toHaveLength(1);
  });

  it.each<[Record<string, string>, string]>([
    [{ tokey: 'nowhere', overwrite: 'y' }, '대상 가게'],
    [{ fromkey: 'nowhere' }, 'There is no shop'],
  ])('stops at %o', async (typed, toast) => {
    const { person, project } = await copy(typed, 1);
    expect([person.toasts, await project.db.get('list/nowhere')]).toEqual([[expect.stringContaining(toast)], undefined]);
  });

  it('clears the paths of a menu, and says "done" only when that is stored', async () => {
    const { tools, person, project, menuOf } = await openTools(shops);
    const allow = project.refuse('write', 'list');
    await Promise.all([tools.menuImageRefCleaner(), person.tap('Confirm')]);
    allow();
    await Promise.all([tools.menuImageRefCleaner(), person.tap('Confirm')]);
    const [item] = await menuOf('cafe1');
    expect(item).toMatchObject({ id: 'latte', name: 'Latte', imglist: [{ url: '/files/a' }] });
    expect(JSON.stringify(item)).not.toContain('path');
    expect(person.toasts).toEqual([expect.stringContaining('Not completed'), '완료.']);
  });

  it('is not for an administrator who is no developer', async () => {
    const { tools, person } = await openTools(shops, { developer: false, admin: true });
    await Promise.all([tools.copyShop(), tools.menuImageRefCleaner()]);
    expect(person.seen).toEqual([]);
  });
});

describe('the surveys', () => {
  const twin = { name: 'Tea', slug: 'tea' };
  const gridSet = [{ name: 'T1' }, {}, { name: 'T2' }] as TableCell[];
  const shops: Record<string, Shop> = {
    'list/a': { name: 'Zest', POS_options: { tableOrderPayMode: 0 }, surcharge: 10, surchargeByDay: Array(7).fill(10), gridSet },
    'list/b': {
      name: 'a <b>bar</b>',
      POS_options: { tableOrderPayMode: 1 },
      surchargeByDay: Array(7).fill(null),
      POSTYPE: 'table',
      gridSet,
    },
    'list/c': { name: 'Cove', surcharge: 0, newOrderedCate: [twin, twin] },
  };

  it('list the shops in alerts, their names as plain text', async () => {
    const { tools, person } = await openTools(shops);
    void tools.check_tableOrderPayMode();
    for (const button of ['Search Card Only', 'Okay']) await person.tap(button);
    void tools.check_noOfTables(false);
    for (const button of ['Display with Table List', 'Okay']) await person.tap(button);
    expect(person.alerts).toEqual([
      'tableOrderPayMode\ntotal shop: 3\n1. Zest - 0 \n',
      'tableOrderPayMode\ntotal shop: 3\n1. a <b>bar</b> - 1 \n2. Zest - 0 \n',
      'Number of Tables\ntotal shop: 3\n1. a <b>bar</b> - 3 \n',
      'Number of Tables\ntotal shop: 3\n1. a <b>bar</b> - 3 \n0.T1 / 1.T2 / \n\n',
    ]);
  });

  it('list duplicates and surcharges in the console', async () => {
    const { tools } = await openTools(shops);
    const log = vi.spyOn(console, 'log').mockImplementation(() => undefined);
    onTestFinished(() => log.mockRestore());
    await tools.dupcatCheck(false);
    await tools.surchargeAppliedShop();
    await tools.surchargeAppliedShopByDay();
    await tools.noSurchargeShopByDay();
    expect(log.mock.calls.flat()).toEqual([
      '1 Cove -------------- has Duplicated category',
      'Print shop with surcharge',
      '1) [Zest] 10',
      'Print shop with surcharge for today',
      '1) [Zest] 10 [10,10,10,10,10,10,10]',
      'Print shop without surcharge for today',
      '1) [a <b>bar</b>] X [null,null,null,null,null,null,null]',
    ]);
  });
});
