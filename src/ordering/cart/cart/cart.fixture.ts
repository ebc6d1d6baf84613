import type { Type } from '@angular/core';
import { expect, vi } from 'vitest';
import type { GlobalVarService } from '#app';
import { CloudFunctions } from '#platform';
import type { MenuItem, Order, OrderLine, Shop } from '#records';
import { cartEntryOf } from '#records/lines';
import { type DeviceOptions, deviceOn, line, menuItem, projectWith, shop, type TestDevice, type TestProject, user } from '#testing';
import type { CartScreen } from './cart-screen';
import { CartPage } from './cart.page';
import type { Wishes } from './wishes';

/** "Test Cafe" with its latte, paid at the counter; `casey` is a customer and `sam` works there. */
const position = { geohash: 'r7hgdp0zz', geopoint: { latitude: -27.47, longitude: 153.02 } };

export const cafeWith = (settings: Shop = {}, latte: Partial<MenuItem> = {}) =>
  projectWith({
    'list/cafe1': shop({ address: '1 Main St', position, appPayable: false, members: ['sam'], ...settings }),
    'list/cafe1/menu/latte': menuItem(latte),
    'user/casey': user(),
    'user/sam': user({ name: 'Sam', shopkey: 'cafe1', shopowner: 'staff' }),
  });

/** The shared cart of table 12, where guests order together. */
export const SHARED_CART = 'list/cafe1/tableOrder/12/item';

export async function sharingCafe() {
  const project = await cafeWith({ setTableorderPassword: true, cart_option: { sumorder: true } });
  await project.db.set('list/cafe1/tableOrder/12', { pwd: '1', cartKey: 271828182 });
  return project;
}

export interface Visit extends Partial<
  Pick<GlobalVarService, 'cart' | 'pickup' | 'directorder' | 'directorderTable' | 'cartcustom' | 'locsetting'>
> {
  uid?: string;
  device?: DeviceOptions;
  lines?: OrderLine[];
  page?: Type<CartScreen>;
  inputs?: Partial<CartScreen>;
  typed?: Partial<Wishes>;
}

export const atTable: Visit = { directorderTable: '12' };

/** Fills a device's cart and opens it. */
export async function visit(project: TestProject, { uid, device: options, lines = [line()], page, inputs, typed, ...state }: Visit = {}) {
  const device = await deviceOn(project, { uid, session: !!uid, ...options });
  const shopdata = (await project.db.get<Shop>('list/cafe1')) ?? {};
  Object.assign(device.gv, { pickup: 'pickup', cart: [{ ...cartEntryOf({ shopkey: 'cafe1', shopdata }), item: lines }] }, state);
  return {
    device,
    person: device.person,
    gv: device.gv,
    cart: await openCart(device, { shopdata, shopkey: 'cafe1', ...inputs }, page, typed),
  };
}

export async function openCart(
  device: TestDevice,
  inputs: Partial<CartScreen> = {},
  page: Type<CartScreen> = CartPage,
  typed?: Visit['typed'],
) {
  const cart = device.make(page, inputs);
  Object.assign(cart.wishes, typed);
  void cart.ngOnInit();
  await expect.poll(() => cart.visit.ready || device.person.sees('alert')).toBe(true);
  await cart.clearance.pricesChecked;
  return cart;
}

export const ordersOf = async (project: TestProject, collection = 'order') =>
  (await project.db.list<Order>({ collection })).map(({ data }) => data);

export const placed = (cart: CartScreen) => expect.poll(() => cart.sending.placement?.passingdone).toBe(true);

/** The device's next request gets no answer. The function that is given back lets it reach the cloud. */
export async function stuck(device: TestDevice, send: () => unknown) {
  const functions = device.get(CloudFunctions);
  const post = vi.spyOn(functions, 'post').mockReturnValueOnce(new Promise(() => undefined));
  post.mockClear();
  await send();
  await expect.poll(() => post.mock.calls.length).toBe(1);
  const [path, body] = post.mock.calls[0];
  return () => functions.post(path, body);
}
