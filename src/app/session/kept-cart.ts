import { inject, Injectable } from '@angular/core';
import { type StorageKey, TabStorage } from '#platform';
import { type CartEntry, HOUR_MS } from '#records';
import type { OrderDraft } from '#records/sale';
import { GlobalVarService } from '../global-var.service';

/** What a customer tells the shop beside the dishes. */
export interface CartForm {
  /** For whose dishes it was typed. */
  shopkey?: string;
  comment?: string | null;
  /** The answer to the question that a table's QR link asks, and that question. */
  customMemo?: string;
  question?: string;
  /** The pick-up time. Without one, the order is wanted at once. */
  scheduleOrderTime?: { text: string; value: number };
  name?: string;
  contact?: string;
  email?: string;
  /** How many sit at the table, where the cart asks for it. */
  pax?: number;
  /** The table's order code, until the shop has accepted it. */
  code?: string;
}

interface SentOrder {
  id: string;
  orderdata: OrderDraft;
  /** Its lines, while they are not in the cart. */
  entry?: CartEntry;
}

interface Kept {
  entry?: CartEntry;
  count: number;
  form?: CartForm;
  sent?: SentOrder;
  /** Who was signed in, if anybody. */
  uid?: string;
  /** Milliseconds. */
  since: number;
}

const CART: StorageKey<Kept> = { name: 'cart' };

const LASTS_MS = 12 * HOUR_MS;

/**
 * All that a customer has chosen and typed: the lines of `gv.cart`, the form, and what was sent until the shop is seen to have it. Each change of a
 * guest's is stored at once, and outlives a reload. Phones also reload a tab that was only in the background.
 */
@Injectable({ providedIn: 'root' })
export class KeptCart {
  private readonly gv = inject(GlobalVarService);
  private readonly tab = inject(TabStorage);

  /** Written only here, as it belongs to one customer. */
  form: Readonly<CartForm> = {};
  /** The order that was sent last, until it is known that the shop has it. */
  sent?: SentOrder;

  type(typed: CartForm) {
    this.form = { ...this.form, shopkey: this.gv.cart.at(0)?.shopkey ?? this.form.shopkey, ...typed };
    this.keep();
  }

  /**
   * After each change of the lines. A customer ends with his last dish, and all that he has typed: else the till's next one would get his allergy
   * note, and the next guest at a shared tablet could pay with his card. Only a guest's note stays, for he may choose another dish and not look at it
   * again. Dishes that are on their way are still his.
   */
  linesChanged() {
    const { directorder, clientTablet } = this.gv;
    const [entry] = this.gv.cart;
    const { shopkey, comment } = this.form;
    const hasEnded = entry ? entry.shopkey !== shopkey : directorder && !clientTablet;
    if (hasEnded) this.form = {};
    else if (!entry && !this.sent?.entry) this.form = comment ? { shopkey, comment } : {};
    this.keep();
  }

  /** What was typed for lines that have left the cart and are not ordered yet. What has been typed since goes over it, but no note is lost. */
  takeBack(form: CartForm) {
    const { comment } = this.form;
    const notes = form.comment && !comment?.includes(form.comment) ? [form.comment, comment] : [comment];
    this.form = { ...form, ...this.form, comment: notes.filter(Boolean).join('\n') };
    this.keep();
  }

  /** After each change. Nothing that staff enter is kept: it would come back as a customer's. */
  keep() {
    const { form, sent } = this;
    const { cart, cartcount: count, directorder, user } = this.gv;
    const isEmpty = !cart.length && !sent && !Object.keys(form).length;
    const kept = { entry: cart.at(0), count, form, sent, uid: user?.uid, since: Date.now() };
    this.tab.save(CART, isEmpty || directorder ? null : kept);
  }

  async read(): Promise<Kept | undefined> {
    const kept = await this.tab.get(CART);
    return kept && Date.now() - kept.since < LASTS_MS ? kept : undefined;
  }

  /** Lines that may have been ordered stay out of the cart for now. */
  restore({ entry, count, form, sent }: Kept) {
    const { gv } = this;
    this.form = form ?? {};
    this.sent = sent && { entry, ...sent };
    if (entry && this.sent?.entry !== entry && !gv.cart.length) Object.assign(gv, { cart: [entry], cartcount: count });
  }

  /** The shop has this order. What was typed stays for the dishes that are still to be ordered. */
  settle(id: string) {
    if (this.sent?.id === id) this.sent = undefined;
    if (!this.gv.cart.length && !this.sent?.entry) this.form = {};
    this.keep();
  }

  /** The customer has gone, with all that is his. */
  emptyCart() {
    Object.assign(this.gv, { cart: [], cartcount: 0 });
    this.form = {};
    this.sent = undefined;
    this.keep();
  }
}
