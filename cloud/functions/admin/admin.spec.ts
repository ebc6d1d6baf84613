/*
 * Checks through requests who may do what with the members of a shop, and what each action leaves
 * in the stored documents. `open` puts the people and shops of `town` into a new project and
 * returns helpers that ask as one of them or read the state afterwards. What counts is written in
 * the shop's document and its private roles and permissions; the members' own documents hold
 * copies, which some tests falsify, empty or fill up. The last three tests use the same town for
 * creating accounts, the text AI and the sound check.
 */
import { describe, expect, it } from 'vitest';
import type { Shop, UserProfile } from '#records';
import type { MemberList } from '#records/members';
import { projectWith, send } from '../../services.fixture';

/**
 * Names the shop twice, as the current one in the flat fields and as an entry of `shoplist`. What
 * `more` holds, such as a permission or a part, goes into the entry alone.
 */
const at = (shopkey: string, role: string, more: object = {}) => ({
  shopkey,
  shopname: shopkey,
  shopowner: role,
  shoplist: [{ shopkey, shopname: shopkey, role, ...more }],
});
const FLOOR = { partkey: 'p1', title: 'Floor' };

/** Sam claims more in his own document than the shop has given him. Fred was a manager once. Rita has a shop of her own. */
const town = {
  'list/cafe': { name: 'cafe', status: 6, uid: 'olive', members: ['olive', 'max', 'sam', 'tess'], partlist: [FLOOR] },
  'list/cafe/private/roles': { olive: 'owner', max: 'manager', sam: 'staff', tess: 'staff', fred: 'manager' },
  'list/rival': { name: 'rival', status: 0, uid: 'rita', members: ['rita'] },
  'list/rival/private/roles': { rita: 'owner' },
  'user/olive': { name: 'Olive', contact: '+611', ...at('cafe', 'owner') },
  'user/max': { name: 'Max', contact: '+612', ...at('cafe', 'manager') },
  'user/sam': { name: 'Sam', contact: '+613', ...at('cafe', 'owner', { permission: { refundable: true, rosterQR_generator: true } }) },
  'user/tess': { name: 'Tess', contact: '+614', ...at('cafe', 'staff', { part: FLOOR }), wages: [{ shopkey: 'other', weekday: '30' }] },
  'user/fred': { name: 'Fred', ...at('cafe', 'manager') },
  'user/rita': { name: 'Rita', contact: '+615', ...at('rival', 'owner') },
  'user/cleo': { name: 'Cleo', contact: '+616', email: 'cleo@example.com' },
  'user/ada': { admin: true },
  'user/dev': { developer: true },
};

async function open(more: Record<string, object> = {}) {
  // `more` replaces whole documents by their path and merges nothing, so a test that changes one
  // field has to spread the entry of `town` first.
  const world = await projectWith({ ...town, ...more });
  await world.cloud.accounts.create(world.project, { uid: 'cleo', email: 'cleo@example.com' });
  // The details come last and can therefore name another shop than the cafe.
  const ask = (who: string, action: string, details: object = {}) =>
    world.post(who, 'shopMembers', { data: { shopkey: 'cafe', action, ...details } });
  // `user` and `shop` read the store at the moment of the call, so call them again after each
  // action.
  return {
    ...world,
    ask,
    list: async (who: string) => (await ask(who, 'list')).json<{ result: MemberList }>().result,
    user: (uid: string) => world.documents.get<UserProfile>(`user/${uid}`)!,
    shop: () => world.documents.get<Shop>('list/cafe')!,
  };
}

describe('shopMembers', () => {
  // The names stand in the order in which the loop below tries them, because the result is
  // compared as one string.
  const OWNERS = 'olive ada dev';
  const LEADS = 'olive max ada dev';
  const MEMBERS = 'olive max sam ada dev';
  const cleo = { uid: 'cleo', contact: '+616' };

  // An empty last column means that not even the administrator gets through: Cleo's id comes with
  // Rita's number, or Rita is no member of the cafe. Sam is among those who may remove `sam`
  // because he may leave by himself. Handing over is the one action here that the holder and the
  // administrator may do but the developer may not.
  it.each<[action: string, details: object, allowed: string]>([
    ['list', {}, MEMBERS],
    ['find', { contact: '+616' }, LEADS],
    ['find', { email: 'cleo@example.com' }, 'ada dev'],
    ['add', { ...cleo, role: 'manager' }, LEADS],
    ['add', { ...cleo, role: 'owner' }, OWNERS],
    ['add', { ...cleo, contact: '+615', role: 'staff' }, ''],
    ['remove', { uid: 'tess' }, LEADS],
    ['remove', { uid: 'sam' }, MEMBERS],
    ['remove', { uid: 'olive' }, 'ada dev'],
    ['handOver', { contact: '+616' }, 'olive ada'],
    ['setRole', { uid: 'tess', role: 'manager' }, LEADS],
    ['setRole', { uid: 'tess', role: 'owner' }, OWNERS],
    ['setRole', { uid: 'olive', role: 'staff' }, OWNERS],
    ['setRole', { uid: 'max', role: 'manager' }, LEADS],
    ['setRole', { uid: 'rita', role: 'staff' }, ''],
    ['setPermission', { uid: 'sam', changes: { refundable: true } }, OWNERS],
    ['setCanGenerate', { uid: 'sam', allowed: true }, LEADS],
    ['setWages', { uid: 'sam', weekday: '25' }, LEADS],
    ['setWages', { uid: 'max', weekday: '60' }, LEADS],
    ['setWages', { uid: 'rita', weekday: '25' }, ''],
    ['setPart', { uid: 'max', partkey: 'p1' }, MEMBERS],
    ['addPart', { partkey: 'p2', title: 'Bar' }, LEADS],
    ['editPart', { partkey: 'p1', title: 'Hall' }, LEADS],
    ['editPart', { partkey: 'p1', hide: true }, 'ada'],
    ['deletePart', { partkey: 'p1' }, LEADS],
    ['movePart', { partkey: 'p1', direction: 'up' }, LEADS],
  ])('%s %j is for "%s"', async (action, details, allowed) => {
    const { ask, documents } = await open();
    const passed = [];
    // Fred, Rita and the guest stand in no expected list. They show that a former role, a shop of
    // one's own or no sign-in at all opens nothing here.
    for (const who of ['olive', 'max', 'sam', 'fred', 'rita', 'guest', 'ada', 'dev']) {
      if ((await ask(who, action, details)).status !== 200) continue;
      passed.push(who);
      // An action that passed has changed the town, for instance removed Tess, and the next person
      // would meet another state. Only the paths in `town` are written back; a document that an
      // action has added elsewhere stays.
      for (const [path, data] of Object.entries(town)) documents.set(path, data);
    }
    expect(passed.join(' ')).toBe(allowed);
  });

  it('lists what the shop has given, not what members claim, no address of whoever has a number, and keeps wages from staff', async () => {
    const { ask, list, documents, user } = await open();
    // Max keeps the short '+612' and his address is listed. Tess gets a full number in the next
    // line, and hers is left out.
    documents.update('user/max', { shoplist: 'wiped', email: 'max@example.com' });
    documents.update('user/tess', { contact: '+61400000014', email: 'tess@example.com' });
    expect((await list('olive')).members.flatMap(({ email }) => email ?? [])).toEqual(['max@example.com']);
    await ask('max', 'setWages', { uid: 'tess', weekday: '25', weekend: '', holiday: '40' });
    await ask('max', 'setCanGenerate', { uid: 'sam', allowed: true });

    // The empty weekend comes back as 25, the wage of a weekday, while the holiday keeps its own
    // 40.
    const wage = { shopkey: 'cafe', weekday: '25', weekend: '25', holiday: '40' };
    // Sam's own document says owner and `refundable`. The list shows him as staff with just the
    // permission that Max has given him.
    expect((await list('olive')).members.map(({ role, shopPermission, wage }) => [role, shopPermission, wage])).toEqual([
      ['owner', undefined, undefined],
      ['manager', undefined, undefined],
      ['staff', { rosterQR_generator: true }, undefined],
      ['staff', undefined, wage],
    ]);
    // Her wage at the other shop must survive, since the wages of all her shops share one list.
    expect(user('tess').wages).toEqual([{ shopkey: 'other', weekday: '30' }, wage]);
    expect((await list('sam')).members.filter(member => member.wage)).toEqual([]);
  });

  it('lets only the holder of an older shop lead, until they have opened its members', async () => {
    const { ask, list, documents } = await open();
    // Without this document the cafe is an older shop, whose roles nobody has recorded yet.
    documents.delete('list/cafe/private/roles');
    // Max opening the list does not make him a manager, so his removal of Tess is refused. Once
    // Olive has opened it, the same request passes.
    await list('max');
    expect((await ask('max', 'remove', { uid: 'tess' })).status).toBe(403);
    await list('olive');
    expect((await ask('max', 'remove', { uid: 'tess' })).status).toBe(200);
    // He has called himself an owner.
    expect((await ask('sam', 'remove', { uid: 'olive' })).status).toBe(403);
  });

  it('adds two people at once, who keep their own shop and bring none of its permissions', async () => {
    const { ask, user, shop } = await open({
      'user/rita': { contact: '+615', shopkey: 'rival', shopname: 'rival', shopowner: true, shopPermission: { checkReport: true } },
    });
    // Both requests change the same list of members at the same time, and neither may overwrite
    // the other.
    await Promise.all([
      ask('max', 'add', { ...cleo, role: 'staff' }),
      ask('olive', 'add', { uid: 'rita', contact: '+615', role: 'staff' }),
    ]);
    // The first four come from `town`. Which of the two new ones is stored first is open, hence
    // the sorting.
    expect(shop().members?.slice(4).toSorted()).toEqual(['cleo', 'rita']);
    expect(user('cleo')).toMatchObject({ shopkey: 'cafe', shopowner: 'staff' });
    // Her document had only the flat fields. They become an entry of the list, with `shopowner:
    // true` turned into the role 'owner'.
    const own = { shopkey: 'rival', shopname: 'rival', role: 'owner', permission: { checkReport: true } };
    // Her till goes on where it is.
    const current = { shopkey: 'rival', shopowner: true, shopPermission: { checkReport: true } };
    expect(user('rita')).toMatchObject({ ...current, shoplist: [own, { shopkey: 'cafe', role: 'staff' }] });

    // This permission belongs to the cafe. The flat `shopPermission` belongs to her current shop,
    // the rival, and has to stay as it was.
    await ask('olive', 'setPermission', { uid: 'rita', changes: { hideRoster: true } });
    await ask('rita', 'remove', { uid: 'rita' });
    expect(user('rita')).toMatchObject({ ...current, shoplist: [own] });
  });

  it("lets a shop that nobody has approved find and add nobody, and moves no running till there for the platform's staff", async () => {
    // The name is a number here, and the entry made from it below must still hold the text '5'.
    const { ask, user } = await open({ 'list/rival': { ...town['list/rival'], name: 5 } });
    const max = { shopkey: 'rival', uid: 'max', contact: '+612', role: 'staff' };
    // Rita holds this shop, but it is not approved, and that alone closes these three actions to
    // her.
    for (const action of ['find', 'add', 'handOver']) expect((await ask('rita', action, max)).status, action).toBe(403);
    // Ada may add him all the same. Max's current shop remains the cafe, and the rival is only
    // appended to his list.
    await ask('ada', 'add', max);
    const shoplist = [{ shopkey: 'cafe' }, { shopkey: 'rival', shopname: '5' }];
    expect(user('max')).toMatchObject({ shopkey: 'cafe', shopowner: 'manager', shoplist });
  });

  it('lets nobody go through the phone book, with however many accounts', async () => {
    const { ask } = await open();
    // Two people try 41 numbers each, 82 in all, and 60 pass. With a limit of 60 for each person
    // all 82 would, so both draw on one count, which also has to hold when the requests arrive
    // together.
    const tries = ['olive', 'max'].flatMap(who => Array.from({ length: 41 }, (_, at) => ask(who, 'find', { contact: `+61${at}` })));
    expect((await Promise.all(tries)).filter(({ status }) => status === 200)).toHaveLength(60);
  });

  it('finds by e-mail only whoever signs in with it, and gives no shop for one', async () => {
    // Rita writes Cleo's address into her own document, but only Cleo has an account with it. The
    // search must therefore return one person and not two.
    const { ask } = await open({ 'user/rita': { ...town['user/rita'], email: 'cleo@example.com' } });
    const email = 'cleo@example.com';
    expect((await ask('ada', 'find', { email })).json()).toMatchObject({ result: [{ id: 'cleo', contact: '+616' }] });
    // Even those who may hand over the shop get a 400 when they give an address in place of a
    // number.
    expect([(await ask('ada', 'handOver', { email })).status, (await ask('olive', 'handOver', { email })).status]).toEqual([400, 400]);
  });

  it("repairs an id that stands twice, and takes a removed member's devices off the shop's pushes", async () => {
    const { ask, cloud, project, headersOf, user, shop, documents } = await open();
    documents.update('list/cafe', { members: ['tess', 'olive', 'tess'] });
    for (const who of ['tess', 'olive'])
      await send(cloud.port, `/push/${project}/topics`, { headers: headersOf(who), body: { token: who, topic: 'cafe', subscribed: true } });
    // A function, because the members and both subscriptions have to be read afresh after each
    // removal.
    const state = () => [shop().members, cloud.push.topics(project, 'tess'), cloud.push.topics(project, 'olive')];

    await ask('olive', 'remove', { uid: 'tess' });
    // Tess stood in the list twice. The first removal leaves her one place, so she is still a
    // member and her device stays subscribed.
    expect(state()).toEqual([['olive', 'tess'], ['cafe'], ['cafe']]);
    await ask('olive', 'remove', { uid: 'tess' });
    // Now her last place is gone and her device with it, while Olive's stays.
    expect(state()).toEqual([['olive'], [], ['cafe']]);
    expect(user('tess')).toMatchObject({ shopkey: null, shopowner: '', shoplist: [], shoppart: null });
  });

  it("makes no right of a member's own claims when another of theirs is changed", async () => {
    const { ask, documents } = await open();
    await ask('olive', 'setPermission', { uid: 'sam', changes: { checkReport: true } });
    // The document did not exist before and now has an entry for each member. Sam's gets
    // `checkReport` alone, without the `refundable` and `rosterQR_generator` that he claims for
    // himself.
    expect(documents.get('list/cafe/private/permissions')).toEqual({ olive: {}, max: {}, sam: { checkReport: true }, tess: {} });
  });

  it("keeps what an older shop has forbidden in its members' own documents, also where their copies no longer agree", async () => {
    // Max's prohibition stands in his list entry. Tess has hers only in the flat field, while her
    // list entry says nothing, so both places have to be looked at.
    const { list, documents } = await open({
      'user/max': { ...town['user/max'], ...at('cafe', 'manager', { permission: { refundable: false, checkReport: true } }) },
      'user/tess': { ...town['user/tess'], shopPermission: { disablePOSAccess: true } },
    });
    await list('sam');
    // Max empties his copy after the first listing has recorded the prohibition. The second
    // listing must keep the record and not read his copy again.
    documents.update('user/max', { shoplist: [{ shopkey: 'cafe', permission: {} }] });
    await list('sam');
    const max = { refundable: false, checkReport: true };
    expect(documents.get('list/cafe/private/permissions')).toEqual({ olive: {}, max, sam: {}, tess: { disablePOSAccess: true } });
  });

  it('keeps what is forbidden to a member who has emptied their own copy, when another permission is changed', async () => {
    const { ask, documents } = await open();
    await ask('olive', 'setPermission', { uid: 'max', changes: { disablePOSAccess: true } });
    documents.update('user/max', { shoplist: [{ shopkey: 'cafe', permission: {} }] });
    // Max changes a permission of his own here. The new value has to be added to what the shop has
    // recorded; built from his emptied copy, the result would lose `disablePOSAccess`.
    await ask('max', 'setCanGenerate', { uid: 'max', allowed: true });
    expect(documents.get('list/cafe/private/permissions')).toMatchObject({ max: { disablePOSAccess: true, rosterQR_generator: true } });
  });

  it('takes rights and place also from a member whose own document is full', async () => {
    const { ask, shop, documents } = await open({ 'list/cafe/private/permissions': { max: { refundable: true } } });
    // Two texts of this length bring Max's document close to 1 MiB, and copying either of them
    // once more would exceed it. The changes below are therefore checked in the shop's documents
    // and not in his.
    const full = 'x'.repeat(500_000);
    documents.update('user/max', {
      shoplist: [
        { shopkey: 'bar', shopname: full },
        { shopkey: 'cafe', permission: full },
      ],
    });
    await ask('olive', 'setPermission', { uid: 'max', changes: { refundable: false } });
    expect(documents.get('list/cafe/private/permissions')).toMatchObject({ max: { refundable: false } });
    await ask('olive', 'setRole', { uid: 'max', role: 'staff' });
    expect(documents.get('list/cafe/private/roles')).toMatchObject({ max: 'staff' });
    await ask('olive', 'remove', { uid: 'max' });
    expect(shop().members).toEqual(['olive', 'sam', 'tess']);
  });

  it('takes all rights from a removed account holder, until an administrator gives the shop back', async () => {
    const { ask, shop } = await open();
    // By herself she hands the shop over first.
    expect((await ask('olive', 'remove', { uid: 'olive' })).status).toBe(403);
    await ask('ada', 'remove', { uid: 'olive' });
    // Her id stays in `uid`, and the flag alone ends her rights: `isHolderOf` is false as soon as
    // `holderRemoved` is set.
    expect(shop()).toMatchObject({ uid: 'olive', holderRemoved: true, members: ['max', 'sam', 'tess'] });
    expect((await ask('olive', 'list')).status).toBe(403);
    expect((await ask('olive', 'handOver', { contact: '+616' })).status).toBe(403);

    // This is Olive's own number. Although `uid` still names her, she counts as removed, so the
    // shop can be handed to her, and she returns to the head of the members.
    await ask('ada', 'handOver', { contact: '+611' });
    expect(shop().members).toEqual(['olive', 'max', 'sam', 'tess']);
    expect((await ask('olive', 'handOver', { contact: '+616' })).status).toBe(200);
  });

  it('hands a shop on twice, but neither to its holder nor to a number that two people have', async () => {
    const { ask, user, shop, documents } = await open({ 'user/twin': { contact: '+614' } });
    documents.update('list/cafe', { members: ['olive', 'max', 'olive'], appPayable: true });
    const outcomes = [];
    // One after the other, since each answer depends on the state before it. Olive holds the shop,
    // '+614' belongs to both Tess and the twin, nobody has '+619', then Cleo gets the shop and
    // Rita gets it from her.
    for (const contact of ['+611', '+614', '+619', '+616', '+615']) outcomes.push((await ask('ada', 'handOver', { contact })).json());
    expect(outcomes).toEqual(['holder', 'several', 'nobody', 'done', 'done'].map(result => ({ result })));
    // Both entries of Olive are gone, and Cleo's too. The new holder stands first.
    expect(shop()).toMatchObject({ uid: 'rita', members: ['rita', 'max'] });
    for (const uid of ['olive', 'cleo']) expect(user(uid)).toMatchObject({ shopkey: null, shopowner: null, shoplist: [] });
    // The empty object matches whatever entry Rita has for her own shop, which remains her current
    // one.
    expect(user('rita')).toMatchObject({ shopkey: 'rival', shoplist: [{}, { shopkey: 'cafe', role: 'owner' }] });
    expect(documents.get('list/cafe/checks/handed-over')).toMatchObject({ message: expect.stringContaining('bank account of the former') });
  });

  it("carries a part's new title, and its end, to its members", async () => {
    const { ask, user, shop } = await open();
    // The key is new, so it is the title that collides: 'F loor' counts as 'Floor' in spite of the
    // space.
    expect((await ask('max', 'addPart', { partkey: 'p2', title: 'F loor' })).text).toContain('You already have the part');
    await ask('max', 'addPart', { partkey: 'p2', title: 'Bar' });
    await ask('max', 'movePart', { partkey: 'p2', direction: 'up' });
    await ask('max', 'editPart', { partkey: 'p1', title: 'Hall' });
    expect(shop().partlist?.map(part => part.title)).toEqual(['Bar', 'Hall']);
    // Tess carries a copy of the part in her own document, which has to follow the new title and,
    // below, the deletion.
    expect(user('tess').shoplist?.[0].part).toEqual({ partkey: 'p1', title: 'Hall' });
    await ask('max', 'deletePart', { partkey: 'p1' });
    expect(user('tess')).toMatchObject({ shoppart: null, shoplist: [{ part: null }] });
  });

  it('lets a member refund from the moment of the permission until the next role', async () => {
    const { ask, post } = await open({
      'order/a': { orderinfo: { paid: 'app-paid', piid: 'PSP' }, detail: { shopkey: 'cafe', state: 0 } },
      'server/payments/charges/a1': {
        reference: 'a',
        status: 'authorised',
        pspReference: 'PSP',
        purchase: { shopkey: 'cafe', cents: 900 },
      },
    });
    const refund = async () => (await post('sam', 'refundpay', { data: { piid: 'PSP', reason: 'Cold', amount: 1 } })).status;
    // Sam's own document has claimed `refundable` from the start, and the refund is refused all
    // the same.
    expect(await refund()).toBe(403);
    await ask('olive', 'setPermission', { uid: 'sam', changes: { refundable: true } });
    expect(await refund()).toBe(200);
    // He is staff already, yet setting the role again takes the permission away.
    await ask('olive', 'setRole', { uid: 'sam', role: 'staff' });
    expect(await refund()).toBe(403);
  });
});

it("makes accounts for the platform's staff alone, and says why it makes none", async () => {
  const { post, cloud, project } = await open();
  const register = (who: string) => post(who, 'registerNewUser', { email: 'new@example.com', password: 'secret-1' });
  // The guest is not signed in, hence 401. Olive is, but holding an approved shop is not enough
  // here, hence 403.
  expect([(await register('guest')).status, (await register('olive')).status]).toEqual([401, 403]);
  expect((await register('dev')).json()).toEqual({ uid: cloud.accounts.find(project, 'email', 'new@example.com')!.uid });
  // Ada asks for the address that the developer has just registered, so the refusal is about the
  // account and not about her rights.
  expect((await register('ada')).text).toContain('already an account');
});

it('lets only developers ask the text AI', async () => {
  const { post } = await open();
  const answers = await Promise.all(['guest', 'olive', 'dev'].map(who => post(who, 'textCompletion', { prompt: '"hello"' })));
  expect(answers.map(({ status }) => status)).toEqual([401, 403, 200]);
});

it("rings a device for a sound check only when it is the caller's", async () => {
  const { get, cloud, project } = await open();
  // The device is Max's. Rita is signed in as well but does not own it, which is the difference
  // between 403 and 200 below.
  cloud.push.subscribe(project, 'till', 'cafe', 'max');
  const answers = await Promise.all(['guest', 'rita', 'max'].map(who => get(who, 'notiSoundCheck', { fcmToken: 'till', sound: 'main' })));
  expect(answers.map(({ status }) => status)).toEqual([401, 403, 200]);
  // A single push means that the two refused requests have sent nothing. It is addressed to the
  // token itself, and the requested sound 'main' goes out as 'rush'.
  expect(cloud.outbox.pushes.list(project)).toMatchObject([{ topic: 'till', sound: 'rush' }]);
});
