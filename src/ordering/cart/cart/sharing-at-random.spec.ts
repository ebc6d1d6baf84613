// Guests at a table choose, hand over, order, reload and lose answers at random, and staff move them. Each of their dishes is cooked once, and
// the kitchen reads of each guest's allergy.
import { Injector } from '@angular/core';
import { expect, it, onTestFinished, vi } from 'vitest';
import { restoreCart } from '#app';
import { DeviceStorage, pause, TabStorage } from '#platform';
import type { Shop } from '#records';
import { deviceOn, line, memoryStorage, menuItem, type TestDevice, type TestProject } from '#testing';
import { CartLines } from '../lines/cart-lines';
import { cafeWith, openCart, ordersOf, sharingCafe } from './cart.fixture';
import type { CartScreen } from './cart-screen';

const SEEDS = [1, 2, 3, 4, 5];
const ROUNDS = 10;

/** Whole numbers below a bound, the same ones for the same seed. */
function dice(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1);
  return (bound: number) => Math.floor(((state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32) * bound);
}

/** Where the party sits by now. */
class Seat {
  table = 12;
  code = '1';

  constructor(private readonly project: TestProject) {}

  /** The next guests of the table that they leave get another code, as does the party sometimes. */
  async change(newTable: boolean) {
    if (newTable) await this.renew('none');
    if (newTable) this.table = this.table === 12 ? 7 : 12;
    await this.renew((this.code += '1'));
  }

  private renew(pwd: string) {
    const cartKey = 100 * this.table + this.code.length;
    return this.project.db.set(`list/cafe1/tableOrder/${this.table}`, { pwd, cartKey, renewedDate: new Date() });
  }
}

const allergyOf = (guest: string) => `${guest} is allergic`;

class Guest {
  readonly chosen: string[] = [];
  /** The dishes for which he has written of his allergy. He does not do so twice. */
  private readonly noted = new Set<string>();
  /** Nothing goes wrong any more. */
  isLucky = false;
  private device?: TestDevice;
  private cart?: CartScreen;

  constructor(
    private readonly project: TestProject,
    private readonly seat: Seat,
    private readonly name: string,
    private readonly roll: (bound: number) => number,
  ) {}

  private shop = async () => ({ shopkey: 'cafe1', shopdata: (await this.project.db.get<Shop>('list/cafe1'))! });

  /** A new run of the app with what the old one has stored. What that had sent may still arrive. */
  async reload() {
    const before = this.device;
    void before?.db.close();
    const copies = [DeviceStorage, TabStorage].map(async kind => Object.fromEntries((await before?.get(kind).entries()) ?? []));
    const [stored, tab] = await Promise.all(copies);
    this.device = await deviceOn(this.project, { stored, tab: memoryStorage(tab) });
    this.cart = undefined;
    this.follow();
    await restoreCart(this.device.get(Injector));

    const { db } = this.device;
    const transaction = db.transaction.bind(db);
    const cut = () => Promise.reject(new Error('The line was cut.'));
    vi.spyOn(db, 'transaction').mockImplementation(work => {
      const luck = this.isLucky ? 9 : this.roll(8);
      return luck === 0 ? cut() : luck === 1 ? transaction(work).then(cut) : transaction(work);
    });
  }

  /** His phone hears of a move sooner or later, maybe under the open cart. */
  follow() {
    this.device!.gv.directorderTable = String(this.seat.table);
  }

  /** The shop takes no rib alone: it goes back to its guest. */
  async choose() {
    this.cart?.ngOnDestroy();
    this.cart = undefined;
    const rib = !this.roll(4) && { menukey: 'rib', menuname: 'Rib', minimumOrder: true };
    const comment = `${this.name}${this.chosen.length}`;
    this.chosen.push(comment);
    this.device!.get(CartLines).add(await this.shop(), [line({ comment, ...rib })]);
  }

  /** Hands over what is in the cart, or orders for the whole table. */
  async goOn() {
    this.cart?.ngOnDestroy();
    const { device } = this;
    const cart = await openCart(device!, await this.shop());
    const { visit, sharing, sending, clearance, wishes } = cart;
    const isLoading = () => !visit.ready || (sharing.sumorder?.handovers.length === 0 && !sending.placement);
    for (let at = 0; at < 50 && isLoading(); at++) await pause(10);
    // On a busy machine, the page may have been reloaded meanwhile: nobody types or taps in the old one.
    if (device !== this.device) return;
    this.cart = cart;
    const inCart = visit.hasLines ? visit.entry.item.map(({ comment }) => comment!) : [];
    if (inCart.length && !inCart.some(dish => this.noted.has(dish))) wishes.comment = allergyOf(this.name);
    for (const dish of inCart) this.noted.add(dish);
    clearance.tblpwd = this.seat.code;
    await (sharing.sumorder ? sharing.alldoneorder() : sharing.confirm());
  }

  async act() {
    if (this.roll(2)) this.follow();
    const action = this.roll(8);
    if (action < 2) return this.choose();
    if (action === 3) return this.reload();
    const going = this.goOn();
    await (this.roll(4) ? going : pause(this.roll(60)).then(() => this.reload()));
  }
}

async function sitting(seed: number, together: boolean) {
  const project = await (together ? sharingCafe() : cafeWith());
  await project.db.set('list/cafe1/menu/rib', menuItem({ name: 'Rib', minimumOrder: true }));
  const roll = dice(seed);
  const seat = new Seat(project);
  const guests = ['a', 'b', 'c'].slice(roll(2)).map((name, at) => new Guest(project, seat, name, dice(100 * seed + at)));
  await Promise.all(guests.map(guest => guest.reload()));
  for (let round = 0; round < ROUNDS; round++) {
    if (!roll(4)) project.misbehave('function', 'newOrderSupport', { outcome: roll(2) ? 'cut' : 'empty', times: 1 });
    await Promise.all([roll(5) || seat.change(roll(4) > 0), ...guests.map(guest => guest.act())]);
  }

  project.cloud.switches.clear(project.id);
  await project.db.update('list/cafe1', { 'cart_option.minimumOrderCount': 0 });
  const chosen = guests.flatMap(guest => guest.chosen).sort();
  const cooked = async () => (await ordersOf(project)).flatMap(({ detail }) => detail.item.map(({ comment }) => comment ?? '')).sort();
  for (const guest of guests) {
    guest.isLucky = true;
    guest.follow();
  }
  for (let turn = 0; turn < 40 && (await cooked()).length < chosen.length; turn++) await guests[turn % guests.length].goOn();
  const unread = (await ordersOf(project)).flatMap(({ orderinfo, detail }) =>
    detail.item.flatMap(({ comment }) => (orderinfo.comment?.includes(allergyOf(comment![0])) ? [] : [comment])),
  );
  return { seed, chosen, cooked: await cooked(), unread };
}

it.each([true, false])(
  'cooks once what each guest has chosen (ordering together: %s)',
  async together => {
    const warnings = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    onTestFinished(() => warnings.mockRestore());
    for (const { seed, chosen, cooked, unread } of await Promise.all(SEEDS.map(seed => sitting(seed, together))))
      expect({ seed, cooked, unread }).toEqual({ seed, cooked: chosen, unread: [] });
  },
  60_000,
);
