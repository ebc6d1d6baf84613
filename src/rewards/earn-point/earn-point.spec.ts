/*
 * Runs the reward screens and services against a prepared project, in which several signed-in
 * devices can share the same data. cafe builds that project, and its flowOn starts an earning on a
 * new device, as till or as customer. Tests then drive both sides by calling the components'
 * methods and read the outcome from the database. Besides the earning itself they cover the reward
 * screen, the membership rules and the dashboard.
 */
import { describe, expect, it } from 'vitest';
import { SignIn } from '#platform';
import type { CustomerDevice, LoyaltyHistoryEntry, MemberBalance } from '#records';
import { deviceOn, type Prepared, projectWith, shop, user } from '#testing';
import { CustomerDevices } from '../customer-devices';
import { LoyaltyScreenPage } from '../loyalty-screen/loyalty-screen.page';
import { LoyaltyService } from '../loyalty.service';
import { RewardConfigComponent } from '../rewards-dashboard/reward-config.component';
import { RewardHistoryComponent } from '../rewards-dashboard/reward-history.component';
import { EarnPointComponent } from './earn-point.component';
import type { Earning } from './earning';

/**
 * The international form of 0400-000-000, which enter types by default.
 */
const NUMBER = '+61400000000';
/**
 * At a rewardRate of 1, the total of '45.50' earns 45 points, the figure that the tests below
 * expect.
 */
const group = { name: 'Cafes', shopKeys: ['cafe1'], loyaltyEnabled: true, rewardRate: 1, minimumPurchase: 10, minimumPointSpent: 100 };
const earning: Earning = {
  totalPaid: '45.50',
  pspReference: 'p1',
  source: 'Card',
  shopId: 'cafe1',
  shopData: {},
  shopGroupId: 'g',
  shopGroupData: group,
};

/**
 * Prepares one shop in group g, with its owner sam and a customer device. The given documents are
 * spread in last, so they replace a default with the same path.
 */
async function cafe(documents: Prepared = {}, currentStep = 'wait-screen') {
  const project = await projectWith({
    'list/cafe1': shop({ uid: 'sam', members: ['sam'], status: 1, shopGroupId: 'g' }),
    'user/sam': user({ shopkey: 'cafe1' }),
    'shopGroups/g': group,
    'devices/d': { shopID: 'cafe1', deviceId: 'front', currentStep, data: {} },
    ...documents,
  });
  // Each call makes another device on the same project, which is how two tills or two sides come
  // to meet.
  const signedIn = (uid = 'sam') => deviceOn(project, { uid, session: true });

  async function flowOn(customerTablet = false) {
    const device = await signedIn();
    await device.get(CustomerDevices).getAllCustomerDevices('cafe1');
    const flow = device.make(EarnPointComponent, { earning, deviceId: 'front', customerTablet });
    const seen = { success: false };
    // Subscribed before ngOnInit, so that a success reported at the very start would be noticed
    // too.
    flow.success.subscribe(() => (seen.success = true));
    flow.ngOnInit();
    const enter = (number = '0400-000-000') => (flow.onNumberEntered(number), flow.checkNumber());
    return { device, flow, seen, enter };
  }
  return {
    project,
    signedIn,
    flowOn,
    step: async () => (await project.db.get<CustomerDevice>('devices/d'))?.currentStep,
    // A new member is stored under the phone number itself, hence the default. An existing one can
    // have another id, such as 'old'.
    balance: async (member = NUMBER) => (await project.db.get<MemberBalance>(`loyaltyProgram/${member}/shopGroups/g`))?.totalUsablePoints,
    // Without a prefix this reads the group's history, and with 'loyaltyProgram/old/' the member's
    // own copy.
    history: (of = '') => project.db.list<LoyaltyHistoryEntry>({ collection: `${of}shopGroups/g/loyaltyHistory` }),
  };
}

describe('an earning', () => {
  it('is written once, though its balance cannot be read and "Confirm" is pressed again', async () => {
    // The device starts at a 'client-done' left from before, which must not count as this
    // earning's success.
    const { project, flowOn, balance, history } = await cafe({ 'loyaltyProgram/old': { phoneNumber: NUMBER } }, 'client-done');
    const { flow, seen, enter } = await flowOn();
    await enter('0500-000-000');
    expect([flow.keypadError, seen.success]).toEqual(['Please enter a valid phone number, starting with 04', false]);
    await enter();
    // Refused only now, because checking the number reads the balance too.
    const allow = project.refuse('function', 'readPoints');
    await flow.onConfirmPoints();
    expect([flow.isConfirmed, flow.summaryError]).toEqual([false, expect.stringContaining('Error occurred')]);
    allow();
    await flow.onConfirmPoints();
    // The second press finds the balance at 45 and not 90, so the first press had already written
    // the points and the second added none.
    expect([flow.loyaltyData.totalUsablePoints, await balance('old')]).toEqual([45, 45]);
    expect(await history()).toMatchObject([{ data: { type: 'earn', points: 45, totalPayable: '45.50', phoneNumber: NUMBER } }]);
    expect(await history('loyaltyProgram/old/')).toEqual(await history());
  });

  it('goes to one number when till and customer confirm at once', async () => {
    const { flowOn, history } = await cafe();
    // The two sides enter different numbers for the same payment p1, so only one of them can get
    // the points.
    const [till, customer] = await Promise.all([flowOn(), flowOn(true)]);
    await Promise.all([till.enter('0411-111-111'), customer.enter()]);
    await Promise.all([till.flow.onConfirmPoints(), customer.flow.onConfirmPoints()]);
    expect(await history()).toHaveLength(1);
    // Either side may lose the race, so the two messages are joined before the check.
    expect(till.flow.summaryError + customer.flow.summaryError).toContain('already been earned');
  });

  it('ends on a till that was offline meanwhile, and although the screen that began the countdown has gone', async () => {
    const { flowOn, step, balance } = await cafe();
    const [till, customer] = await Promise.all([flowOn(), flowOn(true)]);
    till.flow.goStep('request-client');
    await expect.poll(() => customer.flow.panel).toBe('keypad');
    // The till's own step has to be out before the line is cut, or its write would still be
    // waiting.
    await till.device.db.delivered();
    await till.device.db.setConnected(false);
    await customer.enter();
    await customer.flow.onConfirmPoints();
    customer.flow.fiveSecondTimedButton(true);
    // Destroys the screen right after the countdown began, to show that the device comes to rest
    // without it.
    customer.flow.ngOnDestroy();
    // The timeout leaves room for the whole countdown.
    await expect.poll(step, { timeout: 15_000 }).toBe('wait-screen');
    expect(till.seen.success).toBe(false);
    await till.device.db.setConnected(true);
    // The till missed 'client-done' and hears only 'wait-screen', so this success comes from
    // looking up the transaction.
    await expect.poll(() => till.seen.success).toBe(true);
    expect(await balance()).toBe(45);
  });
});

it('the reward screen goes home once its device is signed out', async () => {
  const device = await (await cafe()).signedIn();
  const screen = device.make(LoyaltyScreenPage);
  device.person.routed.add(screen);
  screen.ngOnInit();
  await expect.poll(() => screen.shopGroupData).toMatchObject({ name: 'Cafes' });
  // Nothing may be visited before the sign-out, so that the later '/home' can only come from it.
  expect(device.navigation.visited).toEqual([]);
  await device.get(SignIn).signOut();
  await expect.poll(() => device.navigation.visited).toEqual(['/home']);
});

describe('members', () => {
  it('are one for a number that two tills meet at once', async () => {
    const service = (await (await cafe()).signedIn()).get(LoyaltyService);
    // Two spellings of one number. One call registers the member and the other finds it, in either
    // order, which is why the messages are sorted.
    const checks = await Promise.all(['0400000000', '04-0000-0000'].map(number => service.checkNumber(number)));
    expect(checks.map(({ message }) => message).toSorted()).toEqual(['Old User', 'Registered']);
  });

  // The bar names group g as its own, but the group's shopKeys list only cafe1. Status 1 lets eve
  // check a number, yet balances and points stay closed to her at both values.
  it.each([0, 1])("are closed to a stranger's shop of status %i in another's group", async status => {
    const { signedIn, history } = await cafe({
      'list/bar': shop({ uid: 'eve', members: ['eve'], status: status as 0 | 1, shopGroupId: 'g' }),
      'user/eve': user({ shopkey: 'bar' }),
      'loyaltyProgram/m': { phoneNumber: NUMBER },
    });
    const service = (await signedIn('eve')).get(LoyaltyService);
    expect((await service.checkNumber('0400000000')).valid).toBe(!!status);
    await expect(service.getLoyaltyByShopGroup('m', 'g')).rejects.toThrow('Shop is not valid for reward');
    // Tried for her own shop and for sam's, since neither may give her a way in.
    for (const shopKey of ['bar', 'cafe1']) await expect(service.addPoints('g', shopKey, 100, 'Card', 'x', NUMBER, 'm')).rejects.toThrow();
    expect(await history()).toEqual([]);
  });
});

describe('the dashboard', () => {
  it('makes one group of two that are saved at once', async () => {
    // Replaces the shop by one without a group, so both forms begin with nothing to load and each
    // tries to create one.
    const { project, signedIn } = await cafe({ 'list/cafe1': shop({ members: ['sam'] }) });
    const forms = [(await signedIn()).make(RewardConfigComponent), (await signedIn()).make(RewardConfigComponent)];
    for (const [at, form] of forms.entries()) {
      await form.loadShopGroup();
      form.formData.name = `New ${at}`;
    }
    await Promise.all(forms.map(form => form.saveShopGroup()));
    // The prepared group g is still in the project and has to be left out. The name is not
    // compared, as either form may win.
    const made = (await project.db.list({ collection: 'shopGroups' })).filter(({ id }) => id !== 'g');
    expect(made).toMatchObject([{ data: { shopKeys: ['cafe1'], minimumPurchase: 10, loyaltyEnabled: false } }]);
    expect(forms.map(form => form.shopGroup)).toEqual([made[0], made[0]]);
  });

  it('saves only what was changed', async () => {
    const { project, signedIn } = await cafe();
    const form = (await signedIn()).make(RewardConfigComponent);
    await form.loadShopGroup();
    // Renamed behind the form's back. Saving the whole form would bring the old name back.
    await project.db.update('shopGroups/g', { name: 'Renamed' });
    form.formData.rewardRate = 2.5;
    await form.saveShopGroup();
    expect(await project.db.get('shopGroups/g')).toMatchObject({ name: 'Renamed', rewardRate: 2.5 });
  });

  it('pages through entries of one moment without losing any', async () => {
    // All 60 entries share one timestamp, so the time alone cannot mark where the first page of 50
    // ended.
    const entries = Array.from({ length: 60 }, (_, at) => [
      `shopGroups/g/loyaltyHistory/e${at}`,
      { shopKey: 'cafe1', timestamp: new Date(0) },
    ]);
    const tab = (await (await cafe(Object.fromEntries(entries))).signedIn()).make(RewardHistoryComponent);
    await tab.getHistory();
    expect(tab.historyData).toHaveLength(50);
    await tab.loadMoreHistory();
    // Counts distinct ids, so an entry loaded twice cannot hide one that was skipped.
    expect(new Set(tab.historyData.map(({ id }) => id)).size).toBe(60);
  });
});
