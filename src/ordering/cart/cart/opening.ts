import { deviceKeys } from '#app';
import { serverTime, logPath } from '#platform';
import { type Shop, shopClock, shopPath } from '#records';
import { cartEntryOf } from '#records/lines';
import { isClosedToCustomers, isOutsideStrictHours, linesTotal } from '#records/sale';
import type { CartScreen } from './cart-screen';
import { tellChange } from './refusals';
import { offeredPayment } from './sections';

export async function openCart(cart: CartScreen) {
  const { gv } = cart;
  // The menu's "View Cart" would lie over the form.
  cart.messages.dismissToast();
  settleVisit(cart);
  const share = gv.cart.length ? undefined : await cart.services.sharedCarts.waitingAt(cart.shopkey, cart.tableno);
  const entry = share?.entry ?? gv.cart[0];
  if (!entry?.item.length) return void (cart.ready = true);

  cart.entry = entry;
  // One shop's order must not go to another shop's table.
  if (cart.fromTable && cart.shopkey && cart.shopkey !== entry.shopkey) {
    await cart.lines.makeRoomFor(cart.shopkey);
    return cart.close();
  }
  await takeOwnShop(cart);
  fillForm(cart);
  cart.ready = true;
  if (share) return cart.sumDirectororderTable(share);

  cart.pricesChecked = checkPrices(cart);
  void tryWriting(cart);
  if (cart.shopclosed) return;
  if (gv.cartcustom) await cart.showCustomAlert();
  cart.haveNoticeRequiredItems();
}

/** A takeaway QR link makes an ordinary takeaway order; every other table dines in. */
function settleVisit({ gv }: CartScreen) {
  if (gv.directorderTable === 'takeaway') Object.assign(gv, { pickup: 'pickup', directorderTable: null, directorder: false });
  else if (gv.directorderTable) gv.pickup = 'dinein';
}

/** Hours, tables and the account that is paid must be those of the shop that the lines come from. */
async function takeOwnShop(cart: CartScreen) {
  const { shopkey } = cart.entry;
  const { shoptemp } = cart.gv;
  const known = cart.shopkey === shopkey ? cart.shopdata : shoptemp?.id === shopkey ? shoptemp.data : undefined;
  takeShop(cart, known ?? {});
  const renewed = cart.getRenewShopdata();
  if (!known) await renewed;
}

/** The entry has the shop's settings of the first add. A refusal shows that they may have changed. */
export async function renewTerms(cart: CartScreen) {
  const before = cart.shopdata;
  await cart.getRenewShopdata();
  const { entry, shopdata } = cart;
  if (!cart.hasLines || shopdata === before) return;
  Object.assign(entry, cartEntryOf({ shopkey: entry.shopkey, shopname: entry.shopname, shopdata }), { item: entry.item });
  cart.changePaymentMethod(offeredPayment(cart));
}

export async function getRenewShopdata(cart: CartScreen) {
  try {
    takeShop(cart, (await cart.held.latest('shop', cart.db.get(shopPath(cart.entry.shopkey)))) ?? cart.shopdata);
  } catch (error) {
    console.warn('The cart keeps what it knows of the shop.', error);
  }
}

function takeShop(cart: CartScreen, shop: Shop) {
  cart.shopdata = shop;
  const turnsAway = !!shop.name && !cart.isStaff && !cart.gv.directorder && isClosedToCustomers(shop, cart.fromTable);
  cart.shopclosed = turnsAway || (!cart.isKeyedIn && isOutsideStrictHours(shop, new Date()));
  if (cart.ready) cart.changePaymentMethod(offeredPayment(cart));
}

function fillForm(cart: CartScreen) {
  const { gv, entry, services } = cart;
  cart.name = gv.user?.name ?? undefined;
  cart.contact = gv.user?.contact ?? undefined;
  cart.numberLines();
  cart.changePaymentMethod(offeredPayment(cart));

  if (entry.tableOrderCustomerInfo)
    void services.storage.get(deviceKeys.guestCustomerInfo).then(contact => (cart.guestCustomerInfo = contact ?? ''));
  if (cart.setTableorderPassword) void services.checks.rememberedCode(entry.shopkey).then(code => (cart.tblpwd ||= code ?? ''));
}

/** The lines may have been added under another order type, before a discount ended or before they sold out. Staff set their prices themselves. */
async function checkPrices(cart: CartScreen) {
  if (cart.gv.directorder || cart.shopclosed || !cart.shopdata.name) return;
  const { entry, lines, shopdata: shop } = cart;
  const before = entry.item;
  const problems = await lines
    .reprice({ shop, type: cart.pickup, now: shopClock(shop, new Date()) })
    .catch(error => console.warn('The lines keep their prices.', error));
  if (!problems) return;

  const gone = cart.isStaff ? [] : problems.map(({ line }) => line);
  for (const line of gone) lines.remove(line);
  const names = gone.map(line => line.menuname);
  if (gone.length) tellChange(cart, { ...entry, item: lines.lines }, names);
  else if (entry.item.length === before.length && linesTotal(entry.item) !== linesTotal(before))
    cart.presentToast('Prices have been updated.');
  cart.numberLines();
}

/** Shows early whether this device could write an order by itself. */
async function tryWriting(cart: CartScreen) {
  const { gv, entry } = cart;
  try {
    const { outcome } = await cart.db.add(logPath('cartWriteCheck'), {
      client: gv.clientinfo ?? null,
      appver: gv.appver ?? null,
      createdDate: serverTime(),
      shopname: entry.shopname || 'no shopname',
      items: entry.item,
      tableno: cart.tableno,
      pickup: cart.pickup,
    });
    cart.writeable = outcome === 'stored';
  } catch (error) {
    console.warn('The trial write failed.', error);
  }
}
