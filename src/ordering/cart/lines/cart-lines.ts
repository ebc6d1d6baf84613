import { inject, Injectable } from '@angular/core';
import { GlobalVarService, KeptCart } from '#app';
import { Database } from '#platform';
import { type CartEntry, type MenuItem, menuItemPath, type OrderLine } from '#records';
import {
  canTake,
  cartEntryOf,
  type CartShop,
  comboOf,
  freeSepKey,
  type LineProblem,
  priceLines,
  type Pricing,
  unitCount,
  withQuantity,
} from '#records/lines';
import { type AlertOptions, Messages } from '#ui';

const ONE_SHOP_ONLY = {
  subHeader: 'Ordering is available with one restaurant only',
  message: 'Do you want to empty the cart and proceed?',
};

/** Changes the lines of `gv.cart`, and keeps `gv.cartcount` and the tab's copy in step with them. */
@Injectable({ providedIn: 'root' })
export class CartLines {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly kept = inject(KeptCart);

  get lines(): OrderLine[] {
    return this.gv.cart[0]?.item ?? [];
  }

  /** Whether lines of this shop may go into the cart. Another shop's lines leave it first, if the customer agrees. */
  async makeRoomFor(shopkey: string, question: AlertOptions = ONE_SHOP_ONLY): Promise<boolean> {
    const others = this.gv.cart.filter(entry => entry.shopkey !== shopkey);
    if (!others.length) return true;
    const agreed = others.every(entry => !entry.item.length) || (await this.messages.confirm({ ...question, cancel: 'No', ok: 'Yes' }));
    if (agreed) this.removeAll();
    return agreed;
  }

  /** Adds a line with the options split off from it, or lets an equal line take it unless it is to stand `apart`. Call `makeRoomFor` first. */
  add(shop: CartShop, [line, ...splitOff]: readonly [OrderLine, ...OrderLine[]], { apart = false } = {}) {
    const type = this.gv.pickup ?? 'pickup';
    if (this.gv.cart[0]?.shopkey !== shop.shopkey) this.gv.cart = [{ ...cartEntryOf(shop), pricedFor: type }];
    if (this.gv.cart[0].pricedFor !== type) this.gv.cart[0].pricedFor = null;
    if (this.gv.qrkey) line.qrkey = this.gv.qrkey;
    const { lines } = this;
    const equal = apart || splitOff.length ? undefined : lines.find(present => canTake(present, line));
    if (splitOff.length) {
      const sepKey = freeSepKey(lines, new Date());
      for (const tied of [line, ...splitOff]) tied.sepKey = sepKey;
    }
    if (equal) Object.assign(equal, withQuantity(equal, equal.quantity + line.quantity));
    else lines.push(line, ...splitOff);
    this.recount();
  }

  /** Takes a line out, with all that is tied to it. */
  remove(line: OrderLine) {
    const tied = comboOf(this.lines, line);
    this.replace(this.lines.filter(present => !tied.includes(present)));
  }

  /** Without lines the entry goes too. */
  replace(lines: OrderLine[]) {
    const [entry] = this.gv.cart;
    if (entry && lines.length) entry.item = lines;
    else this.gv.cart = [];
    this.recount();
  }

  removeAll() {
    this.replace([]);
  }

  recount() {
    this.gv.cartcount = unitCount(this.lines);
    this.kept.linesChanged();
  }

  /** The order that has just got its id is on its way. Its lines are back in the cart unless it arrives. */
  setAside() {
    if (this.kept.sent) this.kept.sent.entry = this.gv.cart.at(0);
    this.replace([]);
  }

  /** Returns lines that were away. Those of the same shop that were added meanwhile stay; another shop's cart is left as it is. */
  putBack(entry: CartEntry) {
    const { sent } = this.kept;
    if (sent?.entry === entry) sent.entry = undefined;
    const [present] = this.gv.cart;
    if (present && present.shopkey !== entry.shopkey) return;
    const lines = [...entry.item, ...this.lines];
    if (!present) this.gv.cart = [entry];
    this.replace(lines);
  }

  /** Prices the lines anew from the shop's menu as it is stored now. When the menu cannot be read it fails, and the cart stays as it is. */
  async reprice(pricing: Pricing & { pax?: number | null }): Promise<LineProblem[]> {
    const [entry] = this.gv.cart;
    const menus = new Map<string, MenuItem | undefined>();
    const unread = () => new Set(this.lines.flatMap(({ menukey }) => (menukey && !menus.has(menukey) ? [menukey] : [])));
    // A line may be added while the menu is read.
    while (this.gv.cart[0] === entry && unread().size) {
      await Promise.all([...unread()].map(async key => menus.set(key, await this.db.get(menuItemPath(entry.shopkey, key)))));
    }
    if (!entry || this.gv.cart[0] !== entry) return [];
    entry.pricedFor = pricing.type;
    const { lines, problems } = priceLines(this.lines, menus, pricing);
    this.replace(lines);
    return problems;
  }
}
