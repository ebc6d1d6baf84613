import { expect, it } from 'vitest';
import { type Shop, shopCodesPath, type UserProfile } from '#records';
import { deviceOn, projectWith } from '#testing';
import { dialogChanges } from './flags';
import { ShopmemberPage } from './shopmember.page';

const cafe = { shopkey: 'cafe', shopname: 'Cafe' };
function person(name: string, role: string, contact?: string) {
  return { ...cafe, name, contact, shopowner: role, shoplist: [{ ...cafe, role, index: 0 }] };
}

async function openMembers(uid = 'olive') {
  const project = await projectWith({
    'list/cafe': { name: 'Cafe', status: 6, uid: 'olive', members: ['sam', 'gone', 'stray', 'max', 'olive'] },
    'list/cafe/private/roles': { olive: 'owner', max: 'manager', sam: 'staff' },
    'user/olive': person('Olive', 'owner', '+61400000001'),
    'user/max': person('Max', 'manager'),
    'user/sam': person('Sam', 'staff'),
    'user/stray': { name: 'Stray' },
    'user/ada': { ...person('Ada', 'staff'), admin: true },
  });
  const device = await deviceOn(project, { uid, session: true });
  const page = device.make(ShopmemberPage);
  page.ngOnInit();
  await expect.poll(() => page.team.loading).toBe(false);
  return {
    project,
    page,
    person: device.person,
    card: (id: string) => page.team.members.find(member => member.id === id)!,
    names: () => page.team.members.map(member => member.name),
    user: async (id: string) => (await project.db.get(`user/${id}`)) as UserProfile,
    shop: async () => (await project.db.get('list/cafe')) as Shop,
  };
}

it('stores the state that it shows after quick taps on a flag, and takes back one that fails', async () => {
  const { project, page, person, card, user } = await openMembers();
  const sam = card('sam');
  page.permissions.permSetupToggle(sam);
  project.misbehave('function', 'shopMembers', { delayMs: 50, times: 1 });
  const taps = Promise.all([1, 2, 3, 4, 5].map(() => page.permissions.permissionToggle(sam, 'refundable')));
  expect(page.team.isAtWork).toBe(true);
  await taps;
  expect((await user('sam')).shoplist?.[0].permission).toEqual({ refundable: false });
  await page.team.getdata();
  expect(page.team.isAtWork).toBe(false);
  expect(card('sam').shopPermission).toEqual({ refundable: false });

  project.refuse('function', 'shopMembers');
  await page.permissions.permissionToggle(sam, 'hideRoster');
  await expect.poll(() => card('sam').shopPermission).toEqual({ refundable: false });
  expect(person.toasts.at(-1)).toContain('no answer');
});

it.each([
  { ticked: [], stored: {} },
  { ticked: ['hideRoster'], stored: { refundable: false, hideRoster: true } },
] as const)('makes of the ticks $ticked in the dialog $stored', ({ ticked, stored }) => {
  const changes = Object.entries(dialogChanges({ refundable: true }, [...ticked]));
  expect(Object.fromEntries(changes.filter(([, state]) => state !== null))).toEqual(stored);
});

it('saves a hand order without losing who has joined, or bringing back who has left', async () => {
  const { project, page, person, names, shop } = await openMembers();
  expect(names()).toEqual(['Olive', 'Max', 'Sam', 'Deleted User']);
  const saving = page.openReorderMember();
  await project.db.update('list/cafe', { members: ['new', 'sam', 'gone', 'stray', 'olive'] });
  await person.closeDialog({ members: page.team.members.toReversed(), membersOrdering: 'custom' }, 'save');
  await saving;
  expect(await shop()).toMatchObject({ members: ['gone', 'sam', 'olive', 'new'], membersOrdering: 'custom' });
  await expect.poll(names).toEqual(['Deleted User', 'Sam', 'Olive', 'Deleted User']);
});

it("keeps a permission that is given while the new member's own device tidies its shop list", async () => {
  const { project, page, user } = await openMembers();
  await project.db.update('user/stray', { contact: '+61400000009' });
  const device = await deviceOn(project, { uid: 'stray', session: true });
  await expect.poll(async () => (await user('stray')).ver).toBeDefined();
  project.misbehave('write', 'user/stray', { delayMs: 500, times: 1 });
  await page.shopMembers.add('cafe', 'stray', 'staff', { contact: '+61400000009' });
  await expect.poll(() => device.gv.user?.shoplist?.[0].index).toBe(0);
  await page.shopMembers.setPermission('cafe', 'stray', { checkReport: true });
  await expect
    .poll(async () => (await user('stray')).shoplist, { timeout: 10_000 })
    .toMatchObject([{ index: 0, permission: { checkReport: true } }]);
});

it('hands the shop over once its holder has seen whose number it is, but not to themselves', async () => {
  const { project, page, person, shop } = await openMembers();
  await project.db.update('user/stray', { contact: '+61400000009' });
  const handOver = async (number: string, answer: string) => {
    const handing = page.changeowner();
    await person.fill(number);
    await person.tap('Confirm');
    await person.tap(answer);
    await handing;
    return (await shop()).uid;
  };
  expect(await handOver('0400 000 009', 'Cancel')).toBe('olive');
  expect(person.alerts.at(-1)).toContain('Stray +61400000009');
  expect(await handOver('0400 000 001', 'Confirm')).toBe('olive');
  expect(await handOver('0400 000 009', 'Confirm')).toBe('stray');
  expect(person.toasts).toEqual(['This user is the account holder already.', 'Ownership changed now.']);
});

it("ends a removed member's live queries, also on a device that ignores its user document", async () => {
  const { project, page, card } = await openMembers();
  const { db } = await deviceOn(project, { uid: 'sam' });
  const heard: string[] = [];
  const watcher = { next: () => heard.push('data'), error: () => heard.push('refused') };
  db.watchDoc(shopCodesPath('cafe'), watcher);
  db.watch({ collection: 'order', where: [['detail.shopkey', '==', 'cafe']] }, watcher);
  await expect.poll(() => heard).toEqual(['data', 'data']);

  await page.membership.doRemoveMember(card('sam'));
  await project.db.set('list/cafe/private/codes', { unlockcode: '1234' });
  await project.db.set('order/a', { detail: { shopkey: 'cafe' } });
  await expect.poll(() => heard).toEqual(['data', 'data', 'refused', 'refused']);
});

it('registers an e-mail user as staff, and tells why an address is refused', async () => {
  const { page, person, names, user, shop } = await openMembers('ada');
  const register = async () => {
    void page.tools.newUserRegister();
    await person.fill({ email: 'kim@example.com', password: 'secret-1' });
    await person.tap('Register');
  };
  await register();
  await person.fill({ name: 'Kim' });
  await person.tap('Save');
  await expect.poll(names).toContain('Kim');
  expect(await user((await shop()).members!.at(-1)!)).toMatchObject({ email: 'kim@example.com', shopkey: 'cafe', shopowner: 'staff' });

  await register();
  await expect.poll(() => person.alerts.at(-1)).toBe('Error\nThere is already an account with this email address.');
});
