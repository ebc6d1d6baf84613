/*
 * Orders one ale on a phone whose browser is set to Perth, once for each row of a table, and
 * follows its price from the menu through the detail and the cart to the stored order. Opening
 * hours and the half-price period are both built around the present moment, so a row differs only
 * in whose clock each text is written for. The settings go into the world's documents before the
 * page opens.
 */
import { expect, it } from 'vitest';
import { clockTime, localDate, type Shop, ShopStatus, shopClock } from '#records';
import { openWorld } from './open-world';
import { ordersAt, sees, tap } from './steps';

const [BRISBANE, PERTH, SYDNEY] = ['Brisbane', 'Perth', 'Sydney'].map(city => `Australia/${city}`);

/** From half an hour ago to in half an hour on the clocks of a zone: "PM 4:10~PM 5:10". */
function thisHourIn(timeZoneId: string) {
  // Only the time of day is kept, without a date, so a range made shortly before midnight ends on
  // a smaller time than it starts.
  const shown = (minutes: number) => clockTime(localDate(shopClock({ timeZoneId }, new Date(Date.now() + minutes * 60_000))));
  // The half-day mark comes last from clockTime and is wanted first: "4:10 PM" is split at the
  // space and turned round to "PM 4:10".
  return [-30, 30].map(minutes => shown(minutes).split(' ').reverse().join(' ')).join('~');
}

// Perth is two hours behind Brisbane and two or three behind Sydney, so an hour around now in
// Perth is over by the clocks of Sydney, and the second row pays the full 12. The last shop has no
// zone of its own, and its hours are read by the phone's.
it.each([
  { shop: BRISBANE, happyIn: BRISBANE, price: 6 },
  { shop: SYDNEY, happyIn: PERTH, price: 12 },
  { shop: null, happyIn: PERTH, price: 6 },
])('a phone in Perth pays $price dollars from menu to order at a shop in $shop', async ({ shop, happyIn, price }) => {
  const world = await openWorld();
  // A null shop spreads to nothing, which leaves timeZoneId out altogether. All seven days get the
  // same hours, so the weekday of the run does not matter. The category's limit and the period's
  // label must be the same word for the rate to apply: 50 percent off 12 is 6.
  const settings: Shop = {
    name: 'Corner Bar',
    status: ShopStatus.open,
    ...(shop && { timeZoneId: shop }),
    shopPayable: true,
    strictopenhour: true,
    openhours: Array(7).fill({ text: thisHourIn(shop ?? PERTH) }),
    newOrderedCate: [{ name: 'Bar', slug: 'bar', visible: true, limit: 'Happy' }],
    limittime: [{ label: 'Happy', text: thisHourIn(happyIn), rate: 50 }],
  };
  world.documents.set('list/corner', settings);
  world.documents.set('list/corner/menu/ale', { name: 'Ale', category: 'Bar', category_slug: 'bar', price_pickup: 12, menustatus: true });
  world.documents.set('qrlink/corner', { shopkey: 'corner', do: '3' });

  const page = await world.open('/q/corner', { zone: PERTH });
  const item = page.locator('button.sv-item', { hasText: 'Ale' });
  await sees(item, `$${price}.00`);
  // Seeing $12.00 is not enough here, because a reduced price could stand beside it.
  if (price === 12) expect(await item.innerText()).not.toContain('$6.00');
  await item.click();
  await sees(page.locator('app-detail'), `$${price}.00`);
  await page.getByRole('button', { name: 'Add to Cart' }).click();
  await page.locator('app-detail').waitFor({ state: 'detached' });
  await tap(page, /Cart, 1/);
  await sees(page.locator('app-cart'), `$${price}.00`);
  await tap(page, /Place order|Checkout/);
  // The comparison with a list of one also fails if the order was stored twice.
  await expect.poll(() => ordersAt(world, 'corner').map(({ data }) => data.orderinfo.ordertotal)).toEqual([price]);
});
