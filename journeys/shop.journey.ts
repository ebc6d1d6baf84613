/*
 * Takes guests and customers through a shop's menu and cart under conditions that easily break a
 * page: very large text, a lost connection, texts swapped by a translator, code that fails to
 * load. All journeys but the first put something in the cart and check what becomes of it. Several
 * read this from the cart button, whose name is Cart, 1 with one item and plain Cart when empty.
 * Failures come from blocked routes, an offline context or a read refused by the cloud.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { slugOf } from '#records';
import { openWorld, PROJECT } from './open-world';
import { cartWith } from './steps';

const chosenCategory = (page: Page) => page.getByRole('navigation', { name: 'Categories' }).locator('[aria-current]').innerText();
/**
 * hasText matches part of the text, so an item can be found by its name or by its price.
 */
const item = (page: Page, name: string) => page.locator('button.sv-item', { hasText: name });

it('the category bar and a long menu move each other, on a small phone with the largest text', async () => {
  const world = await openWorld();
  const courses = Array.from({ length: 8 }, (_, at) => `Course ${at + 1}`);
  world.documents.update('list/cafe1', { newOrderedCate: courses.map(name => ({ name, slug: slugOf(name) })) });
  // Five dishes to a course: Dish 0 to 4 fall in Course 1, while floor(35 / 5) = 7 puts Dish 35
  // alone in Course 8.
  for (let at = 0; at < 36; at++)
    world.documents.set(`list/cafe1/menu/dish${at}`, { name: `Dish ${at}`, category: courses[Math.floor(at / 5)], price_pickup: 10 });
  world.documents.delete('list/cafe1/menu/latte');
  const page = await world.open('/home/list/shop/cafe1/Test%20Cafe', {
    screen: { width: 360, height: 640 },
    stored: { fontSize: 22, fontLevel: 4 },
  });
  // Once the last dish is there the menu has its full length, and the scrolling below has a fixed
  // target.
  await item(page, 'Dish 35').waitFor();

  await page.locator('#catehead-course4').evaluate(head => head.scrollIntoView());
  await expect.poll(() => chosenCategory(page)).toBe('Course 4');

  // The last category is too short to reach the top.
  await page.getByRole('navigation', { name: 'Categories' }).getByRole('button', { name: 'Course 8' }).click();
  // ion-content scrolls an element inside itself, which getScrollElement hands out. The host's own
  // scrollTop would not tell the position.
  const scroller = await page
    .locator('app-shop ion-content')
    .evaluateHandle((content: HTMLIonContentElement) => content.getScrollElement());
  // The distance left to the bottom. It is compared with 1, not 0, since scrollTop can be a
  // fraction while the heights are rounded.
  await expect.poll(() => scroller.evaluate(box => box.scrollHeight - box.clientHeight - box.scrollTop)).toBeLessThan(1);
  expect(await chosenCategory(page)).toBe('Course 8');
  // As wide as the screen, so nothing sticks out sideways at this text size.
  expect(await scroller.evaluate(box => box.scrollWidth)).toBe(360);

  await page.getByRole('button', { name: 'Test Cafe' }).click();
  await expect.poll(() => chosenCategory(page)).toBe('Course 1');
  // In the snapshot a name follows the role in quotes, as in button "Cart". A role followed only
  // by attributes, a colon or the end of the line has no name, and the pattern catches it.
  expect(await page.locator('app-shop').ariaSnapshot()).not.toMatch(/- (button|tab|link|img)( \[\w+\])*(:|$)/m);
});

it('a customer keeps the cart through a lost connection, and loses it only by agreeing to', async () => {
  const world = await openWorld({ expectedErrors: /ERR_FAILED|ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const page = await world.open('/home/list/shop/cafe1/Test%20Cafe');
  // The SDK asks a public host whether the internet is there.
  await page.route(/cleardot/, route => route.abort());
  // The server is away while the page opens, and back when the customer tries again.
  await page.route(/firestore/, route => route.abort());
  await page.reload();
  await page.getByText('The menu did not load').waitFor();
  await page.unroute(/firestore/);
  await page.getByRole('button', { name: 'Try again' }).click();
  // The price goes with the way of ordering: 4.50 now, 5.00 after the change to Dine in below.
  await item(page, '$4.50').click();
  await page.getByRole('button', { name: 'Add to Cart' }).waitFor();

  await page.context().setOffline(true);
  await page.getByText('Network disconnected. Please check your network.').waitFor();
  await page.getByRole('button', { name: 'Add to Cart' }).click();
  await page.getByRole('button', { name: 'Cart, 1' }).waitFor();
  await page.context().setOffline(false);

  await page.getByRole('button', { name: 'Dine in' }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  // The dialog must be gone before Dine in is tapped again, or it could catch the tap.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Cart, 1' }).waitFor();

  await page.getByRole('button', { name: 'Dine in' }).click();
  await page.getByRole('button', { name: 'Change' }).click();
  await item(page, '$5.00').waitFor();
  // Without exact, Cart would also match Cart, 1, and a cart that was not emptied would pass.
  await page.getByRole('button', { name: 'Cart', exact: true }).waitFor();
});

it('a printed table link brings its order code into the cart, typed or opened in the app', async () => {
  const world = await openWorld();
  world.documents.update('list/cafe1', { setTableorderPassword: true });
  // The code begins with 0 and has to arrive as text: as a number it would become 412.
  const link = '/home/list/shop/cafe1/Test%20Cafe/12?ordercode=0412';
  const [typed, app] = await Promise.all([world.open(link), world.open('/home', { shell: 'android' })]);
  // The app needs its first page before the link comes in, so that this tests a link into a
  // running app.
  await app.locator('ion-router-outlet .ion-page').first().waitFor();
  await app.evaluate(`shell.openLink(location.origin + '${link}')`);

  for (const page of [typed, app]) {
    await page.getByText('Table. 12').waitFor();
    await item(page, 'Latte').click();
    await page.getByRole('button', { name: 'Add to Cart' }).click();
    await page.getByRole('button', { name: 'Cart, 1' }).click();
    await expect.poll(() => page.getByLabel('ORDER CODE').inputValue()).toBe('0412');
  }
});

it.each(['element', 'text'])('a guest whose phone puts a translated %s for each text reads what is left in his cart', async kind => {
  const world = await openWorld();
  world.documents.set('list/cafe1/menu/soup', { name: 'Soup', category: 'Food', price_pickup: 10 });
  const cart = await cartWith(await world.open('/q/t12'), 'Soup', 'Latte');
  // The function runs in the browser and sees nothing of the test's scope, so kind is handed over
  // as an argument.
  await cart.evaluate((element, kind) => {
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    const texts: Text[] = [];
    while (walker.nextNode()) texts.push(walker.currentNode as Text);
    // All texts are gathered before the first is replaced, since removing the walker's current
    // node would cut it off from the rest. For the same reason parent and next sibling are read
    // before remove(), which clears both.
    for (const text of texts) {
      const { parentNode, nextSibling } = text;
      const translation = kind === 'text' ? new Text() : document.createElement('font');
      translation.textContent = text.data.replace('Soup', '汤').replace('Latte', '拿铁');
      text.remove();
      parentNode!.insertBefore(translation, nextSibling);
    }
  }, kind);
  await cart.getByText('汤').waitFor();
  // The button is still found by Soup, so its name does not come from a swapped text. The removal
  // has to take away the translated word too, although the app did not make that node, and Latte
  // has to read in its own word again.
  await cart.getByRole('button', { name: 'Remove Soup' }).click();
  await cart.getByText('Latte').waitFor();
  expect(await cart.getByText('汤').count()).toBe(0);
});

it('a guest whose connection broke while the app was fetched starts anew with one tap, and finds the cart', async () => {
  const world = await openWorld({ expectedErrors: /ERR_FAILED|imported module/ });
  const page = await world.open('/q/t12');
  await page.route(/chunk-.*\.js/, route => route.abort());
  await page.reload();
  await page.unrouteAll();
  // Going offline and back makes the browser announce a connection. With the route free again the
  // page has to come up from that, without a tap on Reload.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await item(page, 'Latte').click();
  await page.getByRole('button', { name: 'Add to Cart' }).click();
  await page.getByRole('button', { name: 'Cart, 1' }).waitFor();

  await page.route(/chunk-.*\.js/, route => route.abort());
  // This view needs a chunk not fetched yet, and with the route blocked the guest is offered
  // Reload.
  await page.getByRole('button', { name: 'Orders of this table' }).click();
  await page.getByRole('button', { name: 'Reload' }).waitFor();
  await page.unrouteAll();
  const { switches } = world.cloud;
  // With reads of qrlink refused, the reloaded page cannot go on. It has to show the cart with its
  // one item, but disabled, until the refusal is removed.
  const refusal = switches.add({ project: PROJECT, activity: 'read', target: 'qrlink', outcome: 'refuse' });
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Reload' }).click()]);
  await page.getByText('Your cart is kept.').waitFor();
  await page.getByRole('button', { name: 'Cart, 1', disabled: true }).waitFor();
  switches.remove(refusal);
  await page.getByRole('button', { name: 'Try again' }).click();

  await page.getByRole('button', { name: 'Cart, 1' }).click();
  await page.getByRole('button', { name: 'Place order' }).click();
  await page.getByText('Order has done').waitFor();
  await page.reload();
  // What was placed is shown until the guest closes it.
  await page.getByRole('button', { name: 'Close', exact: true }).click();
  await item(page, 'Latte').waitFor();
  // The order has emptied the cart, and the reload must not bring the item back.
  await page.getByRole('button', { name: 'Cart', exact: true }).waitFor();
});
