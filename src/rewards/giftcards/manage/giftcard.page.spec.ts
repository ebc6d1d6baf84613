/*
 * Tests the gift card list, the check dialog, the shop's gift card settings and the making of new
 * cards against a prepared project. atCafe signs in one user at one shop, and listOf and checked
 * build on it to bring a page or dialog to the point where a test begins. Results are read from
 * the stored documents and from what the person was shown. Steps that wait for a dialog run
 * together with the person's taps, as awaiting them first would never end.
 */
import { describe, expect, it } from 'vitest';
import type { GiftCard, Shop } from '#records';
import { deviceOn, type Prepared, projectWith, shop, user } from '#testing';
import { BarcodeGeneratorPage } from '../../barcode-generator/barcode-generator.page';
import { GiftcardCheckComponent } from './check/giftcard-check.component';
import { GiftcardPage } from './giftcard.page';
import { GiftcardSettingComponent } from './setting/giftcard-setting.component';

/**
 * Stored with spaces; the dialog and the search are given digits without them, so the tests also
 * cover that difference.
 */
const NUMBER = '1234 5678 9012 3456';
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);
const unissued = { barcodeNumber: NUMBER, cvv: '012', shopkeys: ['cafe1'], isActivated: false, createdAt: daysAgo(2000) };
/**
 * An issued card with 50 of its first 100 left. Tests override single fields of it.
 */
const active = { ...unissued, isActivated: true, activatedAt: daysAgo(5), amount: '50.00', initAmount: '100' };

/**
 * rights are spread last, so they can override the plain staff user. Prepared documents can
 * replace the shop in the same way.
 */
async function atCafe(documents: Prepared, rights = {}) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1', shopname: 'Test Cafe', shopowner: 'staff', ...rights }),
    ...documents,
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  // stored reads the card g afresh on each call, so it shows what was saved and not what the page
  // holds.
  return { project, device, person: device.person, stored: () => project.db.get<GiftCard>('giftcard/g') };
}

describe('the list', () => {
  async function listOf(documents: Prepared) {
    const cafe = await atCafe(documents);
    const page = cafe.device.make(GiftcardPage);
    await page.getGiftcardList();
    return { ...cafe, page, ids: () => page.recentGiftcardList.map(({ id }) => id) };
  }

  it("sorts the shop's cards into classes, adds them up and finds unissued ones too", async () => {
    const { page, ids } = await listOf({
      'giftcard/lost': { ...active, isActivated: false, barcodeNumber: '7777' },
      'giftcard/expired': { ...active, activatedAt: daysAgo(1200), amount: '0.10' },
      'giftcard/new': unissued,
      'giftcard/recent': { ...active, amount: '0.20' },
      'giftcard/foreign': { ...active, shopkeys: ['bar'] },
    });
    // The unissued card and the other shop's card are missing. The count of 2 takes in the
    // activated cards, even the expired one, while the sums include the lost card: 3 x 100 = 300,
    // 50 + 0.1 + 0.2 = 50.3, and 300 - 50.3 = 249.7. toEqual compares exactly, so a floating-point
    // remainder would fail.
    expect([ids(), page.summary]).toEqual([
      ['recent', 'expired', 'lost'],
      { numOfGiftCard: 2, total: 300, balance: 50.3, totalUsage: 249.7 },
    ]);
    await page.changeViewList('deactivated');
    // The expired card is still stored as activated, yet it is classed with the deactivated ones.
    expect(ids()).toEqual(['expired', 'lost']);
    // Matches 1234 5678 across the space. The lost card has another number and drops out.
    page.searchKeyword = '12345';
    page.searchGiftcard();
    // Polls because the search starts after a delay. It also lifts the 'deactivated' filter, or
    // the recent and unissued cards could not show.
    await expect.poll(ids).toEqual(['recent', 'expired', 'new']);
  });

  it('holds more cards than the cloud gives for one request', async () => {
    const { page } = await listOf(Object.fromEntries(Array.from({ length: 3100 }, (_, at) => [`giftcard/g${at}`, active])));
    // 3100 x 50 = 155,000; a list cut off after one request would give less in both figures.
    expect(page.summary).toMatchObject({ numOfGiftCard: 3100, balance: 155_000 });
  }, 120_000);

  it('shows a card as deactivated only once that is stored', async () => {
    const { project, person, page, stored } = await listOf({ 'giftcard/g': active });
    // The change waits for an answer, so the person ticks a reason and taps OK while it is
    // running.
    const deactivate = () =>
      Promise.all([page.changeActivateStatus(page.recentGiftcardList[0]), person.tick('2. Lost gift card').then(() => person.tap('OK'))]);
    // Refuses the function until the returned allow is called, which gives one failed try and one
    // good one.
    const allow = project.refuse('function', 'setGiftcardStatus');
    await deactivate();
    expect([page.recentGiftcardList[0].isActivated, person.toasts]).toEqual([true, [expect.stringContaining('not deactivated')]]);
    allow();
    await deactivate();
    // The same change must show in three places: the list of all cards, the deactivated class and
    // the stored document.
    expect([page.recentGiftcardList, page.deactivatedGiftcardList, [await stored()]]).toMatchObject(
      Array(3).fill([{ isActivated: false, deactivatedDetail: 'lost gift card' }]),
    );
  });
});

describe('putting money on a card', () => {
  // Brings the dialog to the point just before the button is pressed: card found, amount typed.
  async function checked(card: object, amount: string, documents: Prepared = {}) {
    const cafe = await atCafe({ 'giftcard/g': card, ...documents });
    const modal = cafe.device.make(GiftcardCheckComponent, { barcodeNumber: NUMBER.replaceAll(' ', ''), cvv: '012' });
    await modal.checkBarcode();
    modal.validPaidPrice(amount);
    return { ...cafe, modal };
  }

  it('activates an unissued one, and notes who did', async () => {
    const { project, modal, person, stored } = await checked(unissued, '100');
    await Promise.all([modal.activateGiftCard(), person.tap('OK')]);
    // A first loading sets the balance and the initial amount to the same 100.
    expect(await stored()).toMatchObject({ isActivated: true, amount: '100', initAmount: '100', activatedBy: 'sam' });
    expect(person.closings).toMatchObject([{ data: { reload: true } }]);
    expect(await project.db.list({ collection: 'giftcard/g/log' })).toMatchObject([{ data: { topUpAmount: '100', userUid: 'sam' } }]);
  });

  it('adds to what a till has left meanwhile, once for two taps', async () => {
    const { project, modal, person, stored } = await checked(active, '30');
    // A payment of 20 after the check: the dialog still believes in 50, but the result must be 30
    // + 30 = 60, not 80. The initial amount grows from 100 to 130.
    await project.db.update('giftcard/g', { amount: '30.00' });
    // The second call starts while the first is still running, so one log line must be all that is
    // stored.
    await Promise.all([modal.activateGiftCard(), modal.activateGiftCard(), person.tap('OK')]);
    expect(await stored()).toMatchObject({ amount: '60', initAmount: '130' });
    expect(await project.db.list({ collection: 'giftcard/g/log' })).toMatchObject([
      { data: { topUpAmount: '30', shopName: 'Test Cafe', userUid: 'sam' } },
    ]);
  });

  it('does not bring back a card that was deactivated meanwhile', async () => {
    const { project, modal, person, stored } = await checked(active, '30');
    await project.db.update('giftcard/g', { isActivated: false });
    // No tap is needed here, because the dialog does not wait for the alert about a changed card
    // to be answered.
    await modal.activateGiftCard();
    expect([await stored(), person.alerts]).toMatchObject([
      { isActivated: false, amount: '50.00' },
      [expect.stringContaining('nothing was added')],
    ]);
  });

  it('tells whoever may not use the till why it is refused', async () => {
    // The shop's permissions close the till to this user. The check still works; the refusal comes
    // with the press.
    const { modal, person } = await checked(active, '30', { 'list/cafe1/private/permissions': { sam: { disablePOSAccess: true } } });
    await modal.activateGiftCard();
    expect(person.toasts).toEqual([expect.stringContaining('not confirmed. This till is closed to you.')]);
  });

  it('takes whole dollars only', async () => {
    const { modal, person } = await checked(active, '12.5');
    // The refused text is not kept in part: the amount is empty, not 12.
    expect([modal.amount, person.alerts]).toEqual(['', [expect.stringContaining('Amount Error')]]);
  });
});

describe("the platform's staff", () => {
  // Two shops alike in name and search word, so only their keys tell them apart.
  const twins = Object.fromEntries(['a', 'b'].map(key => [`list/${key}`, shop({ name: 'Twin', searchKeyword: ['twin'] })]));

  it("keep the own shop's partners, and tell shops of one name apart", async () => {
    const giftcard = { sharing: true, shopkeys: ['a'], shopnames: ['Twin'] };
    const { project, device } = await atCafe({ ...twins, 'list/cafe1': shop({ members: ['sam'], giftcard }) }, { admin: true });
    const form = device.make(GiftcardSettingComponent);
    await form.load();
    await form.searchShop('Twin');
    // Shop a is a partner already, so the test picks the second hit to add b.
    form.selectShop(form.blist[1]);
    await form.saveGiftcardSetting();
    // The names stay doubled, in step with the keys. The minimum purchase was not set before and
    // is saved as 0.
    const saved = { sharing: true, shopkeys: ['a', 'b'], shopnames: ['Twin', 'Twin'], minPurchaseAmount: 0 };
    expect((await project.db.get<Shop>('list/cafe1'))?.giftcard).toEqual(saved);
  });

  it('make cards for several shops, and are told of those that were not stored', async () => {
    const { project, device, person } = await atCafe(twins, { admin: true, developer: true });
    const page = device.make(BarcodeGeneratorPage);
    await page.getData('twin');
    for (const found of page.shopList) page.selectShop(found);
    // Not awaited, since the method goes on only as the person fills in and taps below.
    void page.getBarcodeNumber();
    await person.fill('2.5');
    await person.tap('Generate');
    await person.tap('Cancle');
    // 2.5 ends in three cards. Each shows 19 characters of number, that is 16 digits and three
    // spaces, then a cvv of three digits and both shop names.
    expect(person.saw('alert').at(-1)?.fields?.['list'].value).toMatch(/^(\d\. Barcode Number: [\d ]{19}\nCVV : \d{3}\nTwin, Twin\n){3}$/);
    expect(await project.db.list({ collection: 'giftcard' })).toMatchObject(
      Array(3).fill({ data: { shopkeys: ['a', 'b'], isActivated: false } }),
    );

    project.refuse('write', 'giftcard');
    // With writes refused, the result is the number of cards that were not stored: 4 of 4.
    expect(await page.generateBarcodeAll(4)).toBe(4);
  });
});
