/*
 * Follows an owner from the weekly payout with its invoice to the daily payout and the balance,
 * which appear once the shop has an account of its own. Orders, payments and balances are written
 * straight into the records, and the summary page is then read for the sums it makes of them. The
 * order matters: the weekly view is checked before the account is set, since the same "Payout"
 * button leads to the daily one afterwards.
 */
import { expect, it } from 'vitest';
import { fixedBalancePath } from '../cloud/runner/balances';
import { openWorld } from './open-world';
import { setAccount } from './platform-steps';
import { sees, tap, tapTopmost } from './steps';

/**
 * The offset is Brisbane's, the shop's time zone, so these times are the shop's own whatever the
 * machine's zone.
 */
const at = (time: string) => new Date(`2024-03-06T${time}+10:00`);

it('shows an owner the week’s payout and its invoice, and with an account of the shop’s own the day and the balance', async () => {
  const world = await openWorld();
  const { documents } = world;
  documents.update('list/cafe1', { resettime: 4, POSTYPE: 'table', timeZoneId: 'Australia/Brisbane' });
  documents.update('user/owner', { shopkey: 'cafe1', shopname: 'Test Cafe' });
  documents.set('order/online', {
    orderinfo: { orderno: '100003', orderdate: at('09:30'), pickup: 'pickup', paid: 'app-paid', ordertotal: 20 },
    detail: { shopkey: 'cafe1', shopname: 'Test Cafe', state: 0, item: [{ menuname: 'Latte', menuprice: 5, quantity: 4, total: 20 }] },
  });
  const page = await world.open('/home', { as: 'owner', stored: { savedcont: 'business' }, time: at('10:00') });
  const summary = page.locator('app-summary');

  await tapTopmost(page, 'Payout');
  await sees(summary, 'Weekly Payout', '3 / Mar ~ 9 / Mar', 'Test Cafe REF: CAFE240314', '1 Sold', 'Total: $20.00 Payout: $19.24');
  await sees(summary, '6th #100003 (9:30 AM, Takeaway) Latte');
  await tap(summary, 'Fees');
  await sees(summary, 'Transaction fee -$0.76 Net $19.24');
  await tap(summary, 'Invoice');
  // The GST is an eleventh of the $19.24 paid out: 19.24 / 11 = 1.749, shown as $1.75.
  await sees(summary, 'Invoice No. CAFE 240314', 'GST $1.75');

  const paid = (pspReference: string, time: string, value: number, additionalData = {}) =>
    documents.set(`list/cafe1/payout/${pspReference}`, {
      eventCode: 'AUTHORISATION',
      success: 'true',
      eventDate: `2024-03-06T${time}:00.000`,
      pspReference,
      amount: { value, currency: 'AUD' },
      additionalData,
    });
  await setAccount(world, 'cafe1', 'Cafe', 'B1');
  documents.set(fixedBalancePath('B1'), { balance: 120_000, pending: 5000, reserved: 20_000 });
  paid('P1', '01:00', 1000);
  paid('P2', '01:05', 1030, { 'metadata.eftPay': 'false', 'metadata.rate': '4.5@3' });

  await tap(summary, 'Back');
  // The old summary has to be gone, or the checks below could look at it instead of the new one.
  await summary.waitFor({ state: 'detached' });
  await tapTopmost(page, 'Payout');
  await sees(summary, 'Daily Payout', '6 / Mar 2 Payments', 'Customer Total Paid: $20.30 Total: $20.00 Payout: $19.71');
  await sees(summary.locator('app-transaction-item').first(), 'Paid : A$10.30 APP PAY am 10:05, 06 Mar 2024');
  await summary.getByRole('checkbox', { name: 'EFTPOS' }).click();
  // Without EFTPOS, P2 remains with $9.85. P1 made up the other $9.86 of the $19.71.
  await sees(summary, '1 Payments', 'Payout: $9.85');

  await tap(summary, /A\$10\.30/);
  const detail = page.locator('app-transaction-detail');
  await sees(detail, 'Paid out NOT YET');
  expect(page.url()).toContain('ref=P2&shop=cafe1&isPaidOut=false');
  await tap(detail, 'Back');

  await summary.getByRole('tab', { name: 'Balances' }).click();
  // In cents: the reserved 20,000 are in transit, 120,000 + 5,000 - 20,000 = 105,000 are still to
  // come, and both make 125,000.
  await sees(summary, 'In Transit $200.00 Estimated future payout $1,050.00 Total $1,250.00');
  await tap(summary, /Estimated on next/);
  await sees(summary, 'Wed, Mar 6: $19.71');
});
