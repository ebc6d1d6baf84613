/*
 * Asks for an amount and a direction, then changes one price field of the items in a single batch,
 * and the matching option costs if wanted. `showpriceset` leads into one of the three
 * `updatePriceAuto` entry points, which can also be called directly; all of them meet in `update`,
 * which asks about options, calls `store` and reports the count. The manager is left afterwards
 * only if options or dine-in prices were changed and nothing is waiting to be saved.
 */
import { inject } from '@angular/core';
import { Database } from '#platform';
import { type AmountUnit, docIn, menuPath, type ServiceType } from '#records';
import type { Categories } from '../categories';
import { managerMessages, reportFailure } from '../messages';
import type { Opening } from '../opening';
import { amountIn, newOptions, newPrice, type PriceChange, type Sign } from './price-rule';

const NOT_A_NUMBER = 'Please enter the amount as a number';
const OPTIONS_TOO = 'The rate apply option prices as well?';

/**
 * Gives the buttons "+ as %", "- as %", "+ as $" and "- as $", each carrying its unit and sign as
 * an object.
 */
const ways = (['%', '$'] as const).flatMap(unit =>
  (['+', '-'] as const).map(sign => ({ text: `${sign} as ${unit}`, value: { unit, sign } })),
);

/** Changes the prices of all items at once. */
export class PriceTools {
  private readonly db = inject(Database);
  private readonly messages = managerMessages();

  constructor(
    private readonly categories: Categories,
    private readonly opening: Opening,
    private readonly leave: () => Promise<void>,
  ) {}

  async showpriceset(target: ServiceType) {
    const typed = await this.messages.form({
      subHeader: `Set ${target.toUpperCase()} prices`,
      message: 'all price changes are based on takeaway price.',
      fields: { amount: { placeholder: 'ammount' } },
      buttons: [...ways, 'Cancel'],
      // An empty field passes, since `amountIn` reads it as 0, and "10%" passes as 10; "ten" is
      // turned down with the message.
      check: ({ amount }) => amountIn(amount) !== undefined || NOT_A_NUMBER,
    });
    // Only the buttons from `ways` carry an object, so Cancel or a dismissed form ends here.
    if (typeof typed?.button !== 'object') return;
    const update = { takeaway: this.updatePriceAuto_pickup, delivery: this.updatePriceAuto, dinein: this.updatePriceAuto_dinein }[target];
    await update(typed.values.amount, typed.button.unit, typed.button.sign);
  }

  /**
   * Arrow fields, because `showpriceset` picks one out of a lookup and calls it without its
   * object; an ordinary method would lose `this` there.
   */
  updatePriceAuto_pickup = (amount: string, unit: AmountUnit, sign: Sign) => this.update('takeaway', amount, unit, sign);
  updatePriceAuto = (amount: string, unit: AmountUnit, sign: Sign) => this.update('delivery', amount, unit, sign);
  updatePriceAuto_dinein = (amount: string, unit: AmountUnit, sign: Sign) => this.update('dinein', amount, unit, sign);

  private async update(target: ServiceType, text: string, unit: AmountUnit, sign: Sign) {
    // Parsed here again, since a direct call has not gone through the check of the form.
    const amount = amountIn(text);
    if (amount === undefined) return void this.messages.toast(NOT_A_NUMBER);
    const answer = await this.messages.alert({
      [target === 'delivery' ? 'header' : 'subHeader']: OPTIONS_TOO,
      buttons: ["No, they don't.", 'Yes, they do.', 'Cancel'],
    });
    if (!answer) return;
    const withOptions = answer === 'Yes, they do.';
    const all = this.categories.menus.length;
    try {
      // The count can be lower than `all`: items that are gone from the database or have no usable
      // takeaway price are not written.
      const count = await this.messages.while(this.store({ target, amount, unit, sign }, withOptions));
      this.messages.toast(`${count} of ${all} prices updated.`);
    } catch (error) {
      return reportFailure(this.messages, `${all} of ${all} prices failed to update. Nothing was changed.`, error);
    }
    // Leaving would throw away what was edited above the tools.
    if ((withOptions || target === 'dinein') && this.opening.untouched) await this.leave();
  }

  /** All or none. Prices start from the items as the manager got them, so a second run changes nothing; options from the stored ones. */
  private async store(change: PriceChange, withOptions: boolean): Promise<number> {
    const collection = menuPath(this.categories.key);
    const stored = new Map((await this.db.list({ collection }, { serverOnly: true })).map(({ id, data }) => [id, data]));
    // An item needs a new price to be written at all, so one without a price keeps its options
    // unchanged too. Items without stored options get no `options` field.
    const updates = this.categories.menus.flatMap(item => {
      const price = stored.has(item.id) && newPrice(item, change);
      const options = withOptions && stored.get(item.id)?.options;
      return price ? [{ id: item.id, fields: { ...price, ...(options && { options: newOptions(options, change) }) } }] : [];
    });
    await this.db.batch(writes => updates.forEach(({ id, fields }) => writes.update(docIn(collection, id), fields)));
    return updates.length;
  }
}
