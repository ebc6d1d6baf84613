/*
 * Seeds one local cloud and checks that the records agree with one another: accounts with
 * profiles, shops with their members, links and menus, and dishes with their pictures and options.
 * The cloud is started once and shared, which works because the tests only read the seeded
 * documents.
 */
import { findTable, isOwner, type MenuItem, openNow, type QrLink, type Shop, type ShopRoles, type UserProfile, wallClock } from '#records';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { seed, signIns } from '.';
import type { Documents } from '../firestore/documents';
import { type LocalCloud, startCloud } from '../server';

const project = 'seeded';
let cloud: LocalCloud;
let documents: Documents;

beforeAll(async () => {
  cloud = await startCloud();
  // Has to finish before the documents are read, as the tests expect a complete seed.
  await seed(cloud, project);
  documents = cloud.firestore.project(project);
});
afterAll(() => cloud.close());

const menuOf = (shopkey: string) => documents.list<MenuItem>({ collection: `list/${shopkey}/menu` });

it.each(signIns)('lets the $role sign in, by password or by phone, to one profile', async ({ email, password, phone }) => {
  const answer = await fetch(`${cloud.origin}/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword?key=${project}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email, password, returnSecureToken: true }),
  });
  const { localId } = (await answer.json()) as { localId: string };

  expect(documents.get(`user/${localId}`)).toMatchObject({ email, contact: phone });
  // The uid from the password sign-in must also be the one found by phone; two accounts for one
  // person would fail here.
  expect(cloud.accounts.find(project, 'phone', phone)?.uid).toBe(localId);
});

it.each(['wattle', 'cafe1'])('makes %s a shop that is open, and whose members, links and menu agree with it', shopkey => {
  const shop = documents.get<Shop>(`list/${shopkey}`)!;
  // The hours just after midnight and just before it are where a range that should cover the whole
  // day would break.
  for (const time of ['00:00', '03:30', '23:59:59']) expect(openNow(shop.openhours, wallClock(`2026-05-03T${time}`)).open).toBe(true);

  const entryOf = (uid: string) => documents.get<UserProfile>(`user/${uid}`)?.shoplist?.find(entry => entry.shopkey === shopkey);
  // Roles are gathered from the members' own profiles, then compared with the shop's private
  // record, so a change made on one side alone is caught.
  const roles = Object.fromEntries(shop.members!.map(uid => [uid, entryOf(uid)?.role]));
  expect(documents.get<ShopRoles>(`list/${shopkey}/private/roles`)).toEqual(roles);
  expect(isOwner(roles[shop.uid!])).toBe(true);

  const links = documents.list<QrLink>({ collection: 'qrlink', where: [['shopkey', '==', shopkey]] }).map(link => link.data.do);
  // Links that open a table in the grid are filtered out; what remains must be the takeaway link
  // and nothing else.
  expect(links.filter(opens => !findTable(shop.gridSet, opens))).toEqual(['takeaway']);

  const items = menuOf(shopkey);
  expect(items).toHaveLength(shop.itemcount!);
  // Compared as sets, this fails both for a category without items and for an item whose category
  // the shop does not list.
  expect(new Set(items.map(item => item.data.category_slug))).toEqual(new Set(shop.newOrderedCate!.map(category => category.slug)));
});

it('gives every item its pictures, and options that lead somewhere', async () => {
  const items = menuOf('wattle');
  for (const { data } of items) {
    for (const picture of [data.img, data.imgthumb]) expect(await (await fetch(cloud.origin + picture?.url)).text()).toMatch(/^<svg/);

    const sets = data.options ?? [];
    const keys = sets.map(set => set.randomkey);
    expect(new Set(keys).size).toBe(sets.length);
    const choices = sets.flatMap(set => set.items);
    // Absent parents and triggers are dropped first; any that are given must name an option set of
    // the same dish.
    const named = [...sets.map(set => set.parentkey), ...choices.map(choice => choice.connectTrigger)].filter(Boolean);
    expect(keys).toEqual(expect.arrayContaining(named));
    expect(items.map(item => item.id)).toEqual(expect.arrayContaining(choices.flatMap(choice => choice.menukey ?? [])));
  }
});
