import { inject, Injectable } from '@angular/core';
import { TableOrders } from '#ordering/table-session';
import { type CartEntry, type CartOptions, type Order, type OrderLine, OrderState } from '#records';
import { hadTooManyTries, Messages, TOO_MANY_TRIES } from '#ui';
import { objectionsTo, SITTING_MS } from './ordering-rules';

/** The checks before an order that need the database. Each says itself why it refuses, and fails when it cannot read. */
@Injectable({ providedIn: 'root' })
export class OrderChecks {
  private readonly tableOrders = inject(TableOrders);
  private readonly messages = inject(Messages);

  /** Nothing when the code is wrong; else since when it is valid, and the key of the table's shared cart, as far as they are known. */
  async acceptCode(shopkey: string, tableno: number, code: string, ifWrong: string) {
    try {
      const { ok, since, cartKey, pass } = await this.tableOrders.checkCode(shopkey, tableno, code);
      if (!ok) void this.messages.alert({ message: ifWrong });
      return ok ? { codeSince: since, cartKey, pass } : undefined;
    } catch (error) {
      if (!hadTooManyTries(error)) throw error;
      void this.messages.alert({ message: TOO_MANY_TRIES });
      return undefined;
    }
  }

  /** The minimum order and the required categories. */
  async meetsRules(entry: CartEntry, tableno: number | null, options: CartOptions | undefined): Promise<boolean> {
    const objections = objectionsTo(entry.item, await this.earlierLines(entry, tableno, options), options);
    for (const objection of objections) void this.messages.alert(objection);
    return !objections.length;
  }

  /** The lines of the table's open orders. They are read only when the cart alone falls short of a rule. */
  async earlierLines({ shopkey, item }: CartEntry, tableno: number | null, options: CartOptions | undefined): Promise<OrderLine[]> {
    if (!objectionsTo(item, [], options).length) return [];
    return (await this.getActivePreviousOrders(shopkey, tableno)).flatMap(order => order.detail.item);
  }

  async getActivePreviousOrders(shopkey: string, tableno: number | null): Promise<Order[]> {
    if (tableno === null) return [];
    const orders = await this.tableOrders.since(shopkey, tableno, Date.now() - SITTING_MS);
    return orders.filter(({ detail }) => detail.state > OrderState.cancelled && !detail.processdone);
  }
}
