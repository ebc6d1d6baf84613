import { expect, it } from 'vitest';
import { openWorld } from '../open-world';
import { card, count } from '../report-steps';
import { sees, tap, tapTopmost } from '../steps';
import { bookAndCome, waitAndLeave } from './door';
import {
  chooseSettings,
  countFloat,
  foundShop,
  hireWaiter,
  layTables,
  orderGiftcard,
  registerWaiter,
  sellGiftcard,
  writeMenu,
} from './opening';
import { confirmAll, cookAll, orderAtTable, orderAtTablet, orderByCode, orderTakeaway, printedDockets, serveAll } from './ordering';
import { payByGiftcard, payCash, payInHalves, putInDrawer, refund } from './till';

/**
 * Nothing here is prepared, and nothing is written but by the screens. By hand, the day comes to this:
 *
 *   Table 3    burger 18.00, 2 coffees 9.60, then a lemonade 6.00   33.60   gift card
 *   Table 5    soup 12.50, 2 lemonades 12.00                        24.50   12.25 in cash, 12.25 by card
 *   Takeaway   soup 11.50, coffee 4.80                              16.30   in the app
 *   Terrace    burger 18.00, coffee 4.80                            22.80   cash, and 4.80 of it back
 *
 *   Cash       12.25 + 22.80 - 4.80                                 30.25
 *   Payments   30.25 in cash + 12.25 by card + 16.30 in the app     58.80   a gift card was paid for when it was sold
 *   Drawer     200.00 at first + 50.00 for the gift card + 30.25   280.25
 */
it('a café is founded, trades for a day and cashes up, by its screens alone', { timeout: 500_000 }, async () => {
  // A Monday, half an hour after the café's opening time.
  const world = await openWorld({ time: new Date('2026-07-06T11:30:00+10:00') });

  // Before the first guest
  const { owner, admin } = await foundShop(world);
  const [giftcard, waiter] = await Promise.all([
    orderGiftcard(admin),
    registerWaiter(world),
    chooseSettings(owner, world.cloud.paperPrinter.address!).then(() => writeMenu(owner)),
  ]);
  await hireWaiter(owner, waiter);
  await countFloat(owner, { $50: 2, $20: 3, $10: 3, $2: 5 });
  await sellGiftcard(owner, giftcard, 50);
  await tapTopmost(owner, /Order Management/);
  await putInDrawer(owner, 50, 'Gift card');
  const code = await layTables(world, owner);

  // Four parties order, and one orders again
  const [guest, customer] = await Promise.all([
    orderByCode(world, code, 'Burger', 'Coffee', 'Coffee'),
    orderTakeaway(world, '$16.30', 'Soup', 'Coffee'),
    orderAtTablet(world, 5, 'Soup', 'Lemonade', 'Lemonade'),
  ]);
  await tapTopmost(waiter, /Order Management/);
  await orderAtTable(waiter, 3, 'Lemonade');
  await orderAtTable(waiter, 4, 'Burger', 'Coffee');
  await confirmAll(waiter, 5);
  await expect.poll(() => printedDockets(world)).toHaveLength(5);
  await cookAll(owner, 5);
  await serveAll(waiter, 9);
  await customer.locator('app-cart .step_0').waitFor();

  // They pay
  await owner.bringToFront();
  await payInHalves(owner, 5, '$12.25', '$20', '$7.75');
  await payByGiftcard(owner, 3, giftcard, '33.60', '16.40');
  await payCash(owner, 4, '$50', '$27.20');
  await refund(owner, '4.80', '$18.00');
  await tap(owner, 'Home');

  // More come and go
  await tap(customer.locator('app-cart'), 'Close');
  await bookAndCome(customer, owner);
  await waitAndLeave(world, owner, guest);

  // The evening
  await tap(owner, 'Home');
  await tapTopmost(owner, 'Sales Report');
  await sees(card(owner, 'Payment Summary'), 'Total Payment $58.80 Card $12.25 Cash $30.25 App Paid* $16.30 Gift Card $33.60');
  await sees(card(owner, 'Sales Summary'), 'Net Sales $58.80 Gross Sales $63.60 Refund - $4.80');
  await sees(card(owner, 'Order Type'), 'Total Orders 5 Takeaway × 1 $16.30 Dine in × 4 $76.10');
  await sees(card(owner, 'Top-Selling Menu'), 'Burger 2 $36.00 Soup 2 $24.00 Coffee 4 $19.20 Lemonade 3 $18.00');
  await sees(card(owner, 'Cash Drawer'), 'Cash in Drawer $280.25');
  await tap(owner, 'Cash Up');
  const cashup = await count(owner, { $100: 1, $50: 2, $20: 3, $10: 1, $5: 1, $2: 2, $1: 1, '20¢': 1, '5¢': 1 });
  await sees(cashup, 'Total Cash in Drawer $280.25', '= Cash Expected $280.25', '= Cash Difference + $0.00');
  await tap(cashup, 'Cash Up');
  await cashup.waitFor({ state: 'detached' });
});
