/*
 * Tests making, listing, printing and expiring vouchers against a prepared project. `atCafe` signs
 * a member in on a device whose printer only collects its slips, and the tests then compare three
 * things: what is stored, what was printed and what the person was told. `listOf` builds on it
 * with a page that has read its list.
 */
import { describe, expect, it } from 'vitest';
import { PrinterService } from '#printing';
import { addDays, type Voucher } from '#records';
import { deviceOn, type Prepared, projectWith, shop, user } from '#testing';
import { VoucherGenerateComponent } from './generate/voucher-generate.component';
import { VoucherPage } from './voucher.page';
import { foldTitle } from './vouchers';

const inDays = (days: number) => addDays(new Date(), days);
/**
 * Issued yesterday and valid for five more days, so it counts as available. The list tests
 * override single fields of it.
 */
const fresh = {
  shopkey: 'cafe1',
  code: 'A',
  type: 'fixed',
  amount: 15,
  used: false,
  printCount: 1,
  issuedDate: inDays(-1),
  expireDate: inDays(5),
};

/**
 * `stored` reads from the project itself, not through the device, so it shows what really arrived
 * there.
 */
async function atCafe(documents: Prepared = {}) {
  const project = await projectWith({ 'list/cafe1': shop({ members: ['sam'] }), 'user/sam': user({ shopkey: 'cafe1' }), ...documents });
  const slips: Voucher[] = [];
  const printer = { printVoucher: (_printers: unknown, voucher: Voucher) => slips.push(voucher) };
  const device = await deviceOn(project, { uid: 'sam', session: true, providers: [{ provide: PrinterService, useValue: printer }] });
  const stored = async () => (await project.db.list<Voucher>({ collection: 'voucher' })).map(({ data }) => data);
  return { project, device, person: device.person, slips, stored };
}

// 30 letters fold into 14, 14 and 2. In the second title the typed line break is dropped first;
// "Happy Birthday" is exactly 14 long, and the space that would open the next line is trimmed.
it.each([
  ['a'.repeat(30), `${'a'.repeat(14)}\n${'a'.repeat(14)}\naa`],
  ['Happy Birthday to\nyou', 'Happy Birthday\ntoyou'],
])('folds the title %j', (typed, folded) => expect(foldTitle(typed)).toBe(folded));

describe('making vouchers', () => {
  it('stores and prints all of a batch, or none', async () => {
    const { project, device, person, slips, stored } = await atCafe();
    const form = device.make(VoucherGenerateComponent, { repeatCount: 2 });
    // More than the form takes: the vouchers below are expected to hold 1000.
    form.valueChanged({ value: '1500' });
    form.setExpireDate(14);
    const allow = project.refuse('write', 'voucher');
    await form.generateVoucher();
    expect([await stored(), slips, person.closings, person.toasts]).toEqual([[], [], [], [expect.stringContaining('No voucher was made')]]);

    allow();
    // Two calls at once stand for a double tap. With a repeat count of 2 they must leave two
    // vouchers, not four.
    await Promise.all([form.generateVoucher(), form.generateVoucher()]);
    const made = { amount: 1000, percentage: null, shopname: 'Test Cafe', code: expect.stringMatching(/^[A-HJ-NP-Z2-9]{13}$/) };
    expect(await stored()).toMatchObject([made, made]);
    expect(new Set(slips.map(({ code }) => code)).size).toBe(2);
    expect(slips[0].generatedBy?.name).toMatch(/^.+, .+$/);
    // `setHours` returns a number of milliseconds, so it is wrapped in a `Date` again.
    expect(slips[0].expireDate).toEqual(new Date(inDays(14).setHours(23, 59, 59, 0)));
  });

  it('takes neither a value below 0 nor a day that is over', async () => {
    const { device, person, stored } = await atCafe();
    const form = device.make(VoucherGenerateComponent);
    form.valueChanged({ value: -5 });
    form.setExpireDateFromPicker(inDays(-1));
    await form.generateVoucher();
    expect([form.missing, person.alerts, await stored()]).toEqual([
      { value: true, expiry: true },
      [expect.stringContaining('Invalid Expiry')],
      [],
    ]);
  });
});

describe('the list', () => {
  async function listOf(documents: Prepared) {
    const cafe = await atCafe(documents);
    const page = cafe.device.make(VoucherPage);
    await page.getVoucherList();
    // The change waits for an answer to its question, so the tap has to run beside it; awaiting
    // the change first would never end.
    return { ...cafe, page, expireFirst: () => Promise.all([page.changeVoucherState(page.shown[0]), cafe.person.tap('OK')]) };
  }

  it('sorts and adds up, reprints and expires', async () => {
    const { page, slips, expireFirst } = await listOf({
      'voucher/old': { ...fresh, used: true, issuedDate: inDays(0), expireDate: inDays(-1) },
      'voucher/fresh': fresh,
      'voucher/share': { ...fresh, type: 'percent', amount: null, percentage: 10, issuedDate: inDays(-2) },
      'voucher/foreign': { ...fresh, shopkey: 'bar' },
    });
    // The percentage voucher has no amount and adds 0, so 15 comes from `fresh` alone. The
    // redeemed one gives the used 15, and the other shop's voucher is left out.
    expect(page.summary).toEqual({ totalAvailableCount: 2, totalPercentageCount: 1, unusedAmount: 15, usedAmount: 15 });
    await page.printVoucher(page.shown[0]);
    expect(slips).toMatchObject([{ printCount: 2 }]);
    await expireFirst();
    // `old` is redeemed, but its date has passed, so it is listed as expired too. `fresh` comes
    // before it because it was expired on this page.
    expect([page.lists.expiredVouchers.map(({ id }) => id), page.summary.unusedAmount]).toEqual([['fresh', 'old'], 0]);
  });

  it('leaves a voucher redeemed that a till has taken meanwhile', async () => {
    const { project, page, person, stored, expireFirst } = await listOf({ 'voucher/fresh': fresh });
    // Written after the page has read its list, so the page still takes the voucher for available
    // when it asks.
    await project.db.update('voucher/fresh', { used: true });
    await expireFirst();
    expect([(await stored())[0].expired, page.lists.usedVouchers.length, person.toasts]).toEqual([
      undefined,
      1,
      ['This voucher has already been redeemed.'],
    ]);
  });
});
