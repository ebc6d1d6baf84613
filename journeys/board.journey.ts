/*
 * Plays staff, shop owners and a developer working the order board in a browser, one fresh world
 * per test. A test first gives a user a shop and stores orders, then opens the board and works it
 * by its visible labels. Orders are stored behind the page's back, so a card that appears shows
 * that the board followed the data by itself. Where two boards are open they meet only in the
 * stored orders. Checks on the page poll or wait, while a plain read of a stored order needs an
 * earlier wait that proves the write has arrived.
 */
import { expect, it } from 'vitest';
import type { Page } from 'playwright-core';
import { card, cards, openBoard, staffAtCafe, storedOrder, storeOrder, tab } from './board-steps';
import { openWorld, PROJECT } from './open-world';
import { button, scriptsFetched, sees, tap } from './steps';

/** Noon in Brisbane, long before the example orders. */
const noon = new Date('2024-05-06T12:00+10:00');
/**
 * A larger number gives an earlier order: 3 gives 11:57 in Brisbane.
 */
const minutesBeforeNoon = (minutes: number) => new Date(noon.getTime() - minutes * 60_000);

// Order o5 carries the main part: one board has its note half written while the other changes its
// guests. Order o4 stays ticked meanwhile, to show that a redraw keeps the selection too.
it('staff page through a long tab, look at one bill, and write a note while other orders change', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { addorder_option: { useCustomerNo: true } });
  // The three orders that spread this share one bill, and ordernoArr lists their order numbers as
  // text, just as orderno is stored.
  const bill = { paid: 'paid', groupbill: 3, ordernoArr: ['1', '2', '3'] as string[] } as const;
  // For counts above 3 the spread gets false, which adds no fields, so only o1 to o3 belong to the
  // bill.
  for (let count = 1; count <= 30; count++)
    storeOrder(world, `o${count}`, {
      orderinfo: { orderno: String(count), orderdate: minutesBeforeNoon(count), ...(count <= 3 && bill) },
      detail: { ...shop, state: 2 },
    });
  const [page, other] = await Promise.all([openBoard(world, { as: 'staff', time: noon }), openBoard(world, { as: 'staff', time: noon })]);
  await page.getByText('No order records found.').waitFor();
  await sees(tab(page, 'Ready'), '_');

  // Thirty orders arrive in steps of twelve: 12, 24, then the last 6. The second view has to begin
  // at 12 again, because that is the first count awaited after its click.
  for (const chosen of [page.locator('[data-table=all]'), tab(page, 'Preparing 30')]) {
    await chosen.click();
    for (const count of [12, 24, 30]) {
      await expect.poll(() => cards(page).count()).toBe(count);
      // Reaching the last card is what asks for the next step, so without the scroll the count
      // would stay at 12.
      await cards(page)
        .last()
        .evaluate(last => last.scrollIntoView());
    }
  }
  // The first tap narrows the board to the three orders of the bill. The second brings the others
  // back, which the next step needs, as o4 is not on that bill.
  await tap(card(page, 'o2'), '2 / 3');
  await expect.poll(() => cards(page).count()).toBe(3);
  await tap(card(page, 'o2'), '2 / 3');
  await card(page, 'o4').getByRole('checkbox').click();

  await tap(card(page, 'o5'), 'Note');
  await page.getByLabel('Order note').pressSequentially('no ');
  // A new order and, below, a change to o5 itself both reach the first board while its note is
  // still open with "no " in it.
  storeOrder(world, 'late', { orderinfo: { orderdate: noon }, detail: { ...shop, state: 2 } });
  await tab(other, 'Preparing').click();
  await tap(card(other, 'o5'), /^Guests/);
  await other.locator('app-pax-keypad').getByText('4', { exact: true }).click();
  // The first board must have drawn the other's change before typing goes on, or the test would
  // not show that the note outlives a redraw.
  await button(card(page, 'o5'), 'Guests 4').waitFor();
  // Keys go to whatever has the focus, not to a located field. The note becomes "no nuts" only if
  // its field kept both focus and text, and the newline presses Enter to finish it.
  await page.keyboard.type('nuts\n');
  await sees(card(page, 'o4'), '1 Item selected');

  await card(other, 'o5').locator('.modified', { hasText: 'no nuts' }).waitFor();
  expect(storedOrder(world, 'o5').orderinfo).toMatchObject({ comment: 'no nuts', commentChanged: expect.any(Date) });
});

// In right-to-left text, groups of digits parted by spaces run from right to left, so a phone
// number beside an Arabic name could read 678 345 0412.
it('staff read a number from left to right beside an Arabic name', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world);
  storeOrder(world, 'bus', { orderinfo: { orderdate: noon, name: 'أحمد', contact: '0412 345 678' }, detail: shop });
  const page = await openBoard(world, { as: 'staff', time: noon });
  const starts = await card(page, 'bus')
    .getByRole('button', { name: '0412 345 678' })
    .evaluate(({ lastChild }) =>
      ['0412', '345', '678'].map(digits => {
        const range = document.createRange();
        // A new range lies at the start of the document, so moving its start into the text pulls
        // its end along. The result is an empty range just before the digits, and its rectangle
        // gives their place on the screen.
        range.setStart(lastChild!, lastChild!.textContent!.indexOf(digits));
        return range.getClientRects()[0].left;
      }),
    );
  // toSorted returns a copy, so the measured order is compared with the ascending one and not with
  // itself.
  expect(starts).toEqual(starts.toSorted((one, other) => one - other));
});

// With a reset at 4, the order of 1:00 on 6 May still counts as 5 May, and so does the board's own
// time of 2:30.
it('the board changes its day by itself, and staff look back at the days before', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { resettime: 4 });
  storeOrder(world, 'night', { orderinfo: { orderdate: new Date('2024-05-06T01:00+10:00') }, detail: shop });
  const page = await openBoard(world, { as: 'staff', screen: 'phone', time: new Date('2024-05-06T02:30+10:00') });
  const date = page.locator('.date');
  await sees(date, '5 May 2024~');
  await card(page, 'night').waitFor();

  // From 2:30 this leads to 4:01, one minute past the reset. The page is not reloaded, so the
  // board has to notice the new day itself.
  await page.clock.fastForward('01:31:00');
  await sees(date, '6 May 2024');
  await page.getByText('No order records found.').waitFor();
  await sees(page.locator('ion-alert'), 'A new day has begun', 'under 5 May 2024 now: #123456');
  await tap(page, 'OK');

  await date.click();
  await sees(page.locator('app-dateview'), 'AM 4:00, 6 May', 'AM 4:00, 7 May', '23h');
  await tap(page, 'Prev Day');
  await card(page, 'night').waitFor();
  await date.click();
  await tap(page, 'Calendar');
  await page.locator('ion-datetime [data-month="5"][data-day="2"]').click();
  await sees(date, '2 May 2024');
});

it('a child page leaves the live queries as they are, a refused one is told and comes back, and the board goes with its shop', async () => {
  const world = await openWorld();
  const { switches, firestore } = world.cloud;
  // The rule must stand before the board opens, so that its first read of orders is the one
  // refused.
  const refusal = switches.add({ project: PROJECT, activity: 'read', target: 'order', outcome: 'refuse' });
  const page = await openBoard(world, { as: 'basic' });
  await sees(page.getByRole('alert'), 'The board is not updating');
  // Nothing reloads the page after this, so the alert can go only if the board tries again on its
  // own.
  switches.remove(refusal);
  await page.getByRole('alert').waitFor({ state: 'detached' });

  storeOrder(world, 'a', { detail: { shopkey: 'till-basic' } });
  await card(page, 'a').waitFor();
  // Live queries are told apart by their text: those that mention orderdate are taken as the
  // board's.
  const ofOrders = () => firestore.journal.liveQueries(PROJECT).filter(query => JSON.stringify(query).includes('orderdate'));
  const before = ofOrders();
  // Moves inside the running app. A real page load would end the live queries and leave nothing to
  // compare.
  await page.evaluate("history.pushState(null, '', '/orderrecords/cashup'); dispatchEvent(new PopStateEvent('popstate'))");
  await card(page, 'a').waitFor({ state: 'hidden' });
  // Stored while the board is covered, so it shows on return only if the board is still following
  // the orders or catches up.
  storeOrder(world, 'b', { detail: { shopkey: 'till-basic' } });
  await page.goBack();
  await card(page, 'b').waitFor();
  expect(ofOrders()).toHaveLength(before.length);

  // Whoever loses the shop must not find its orders again by going back.
  const members = await world.open('/shopmember', { as: 'basic' });
  await tap(members, 'Hand over');
  await members.locator('ion-alert input').fill('0400 000 001');
  await tap(members, 'Confirm');
  await tap(members.locator('ion-alert', { hasText: 'Casey Nguyen' }), 'Confirm');
  await page.locator('app-home').waitFor();
  // Being hidden was enough under the child page, but here the board must leave the document
  // altogether.
  await page.locator('app-orderrecords').waitFor({ state: 'detached' });
});

it('broken orders show as well as they can, and the others as ever', async () => {
  const world = await openWorld();
  const { shopkey } = staffAtCafe(world);
  const orderdate = minutesBeforeNoon(1);
  const broken = {
    bare: { orderinfo: { orderdate }, detail: { shopkey } },
    wrong: {
      orderinfo: { orderdate, orderno: 7, pickup: 3, name: 'x'.repeat(500), paid: true, groupbill: 2, ordernoArr: 'no', refundamount: 'a' },
      detail: { shopkey, state: 'lost', item: 'none', tableno: [], confirmed: 5 },
      itemstate: 4,
    },
    lines: {
      orderinfo: { orderdate },
      detail: {
        shopkey,
        state: '1',
        item: [null, 'tea', { menuname: 'Soup', total: '4', extra: [null, { name: 'Hot', nameArr: 3 }], adjust: 1 }],
      },
    },
  };
  // Written directly, because storeOrder fills in what is not given: the sound order below shows a
  // Latte that no line here mentions. These must stay exactly as broken as they are written.
  for (const [id, order] of Object.entries(broken)) world.documents.set(`order/${id}`, order);
  storeOrder(world, 'sound', { orderinfo: { orderdate }, detail: { shopkey } });

  const page = await openBoard(world, { as: 'staff', time: noon });
  await sees(card(page, 'sound'), 'Latte', 'Total : $5.50');
  await sees(card(page, 'bare'), 'No Type', '####', 'Confirm');
  await sees(card(page, 'wrong'), '#7');
  // The total comes from Soup alone, whose price is the text '4'. The null and the bare 'tea' in
  // the same list add nothing and must not stop the rest from showing.
  await sees(card(page, 'lines'), 'Soup', 'Hot', 'Total : $4.00');
});

it("a developer looks at another shop's orders, and at those of all", async () => {
  const world = await openWorld();
  // The examples are later than this device's clock, and a running day is open to those.
  for (const { id } of world.documents.list({ collection: 'order' })) world.documents.delete(`order/${id}`);
  world.documents.update('user/developer', { shopkey: 'cafe1', shopname: 'Test Cafe' });
  storeOrder(world, 'a', { orderinfo: { orderdate: minutesBeforeNoon(2) } });
  storeOrder(world, 'b', { orderinfo: { orderdate: minutesBeforeNoon(1) }, detail: { shopkey: 'wattle' } });
  const page = await openBoard(world, { as: 'developer', time: noon });
  // One of the two orders belongs to the chosen shop, and without a filter both are counted.
  for (const [choice, count] of [
    ['Harbour Table', 1],
    ['No filter', 2],
  ] as const) {
    await tap(page, 'Shop filter');
    await page.getByRole('radio', { name: choice }).click();
    await tap(page, 'OK');
    await expect.poll(() => cards(page).count()).toBe(count);
  }
  await tab(page, 'Done').click();
  await tap(page, 'All dockets');
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  // Loading all dockets under Done must not disturb the running orders, so both are still counted
  // here.
  await tab(page, 'New Order 2').click();
  await tap(card(page, 'a'), 'Developer');
  await button(card(page, 'a'), 'Notify').waitFor();
});

it('a till that has just been set up works on without a network, and undoes nothing when it is back', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const shop = staffAtCafe(world, { printer_setting: [] });
  for (const id of ['kept', 'cancelled', 'mistaken']) storeOrder(world, id, { orderinfo: { customerorder: true }, detail: shop });
  const [page, other] = await Promise.all([openBoard(world, { as: 'staff' }), openBoard(world, { as: 'staff' })]);
  const cancel = async (board: Page, id: string) => {
    await tap(card(board, id), 'More actions');
    await tap(card(board, id), 'Cancel Order');
    await tap(board.locator('ion-alert'), 'Yes');
  };
  // Has to come before the network goes, since a script first needed later could no longer be
  // fetched.
  await scriptsFetched(page);
  // Cuts off this page's browser context only. The other board keeps writing, which creates the
  // conflict over the cancelled order.
  await page.context().setOffline(true);
  await cancel(other, 'cancelled');
  await expect.poll(() => storedOrder(world, 'cancelled').detail.state).toBe(-1);

  const notice = page.getByText('Network disconnected. Please check your network.');
  await notice.waitFor();
  const floor = (await page.locator('app-orderrecords main').boundingBox())!;
  // The notice must begin at or below the bottom edge of the board's main area, so that it covers
  // no order.
  await expect.poll(async () => (await notice.boundingBox())!.y).toBeGreaterThanOrEqual(floor.y + floor.height);

  await cancel(page, 'mistaken');
  await tab(page, 'New Order 2').waitFor();
  // This board has not heard of the other's cancellation, so it accepts both orders, one of them
  // already at state -1 in the store.
  for (const id of ['kept', 'cancelled']) await tap(card(page, id), '15m');
  await tab(page, 'Preparing 2').click();
  // The remaining time may have dropped by a minute since the tap, so 14m is accepted as well.
  // Adding 10 to the chosen 15 gives the cooktime of 25 checked at the end.
  await tap(card(page, 'kept'), /^1[45]m$/);
  await tap(page, /^10\s?min/);
  await tap(card(page, 'cancelled'), 'Prepared');
  await tab(page, 'Ready 1').waitFor();

  await page.context().setOffline(false);
  // Once the board is back, the cancelled order leaves Ready: the stored cancellation wins over
  // the steps taken offline, while those for the kept order are stored.
  await tab(page, 'Ready _').waitFor();
  expect(storedOrder(world, 'kept').detail).toMatchObject({ state: 2, cooktime: 25 });
  for (const id of ['cancelled', 'mistaken']) expect(storedOrder(world, id).detail.state).toBe(-1);
});
