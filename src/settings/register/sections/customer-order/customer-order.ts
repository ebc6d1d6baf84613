/*
 * Asks for the texts, limits and fee rates of customer ordering and saves the answers. The methods
 * share one path: read the current values from the shop options, offer them through askValues,
 * stop when no answer comes back, and hand the rest to settings.copy.save. The takeaway and
 * dine-in messages are options of their own. The others sit in the customer_options or cart_option
 * map, so they pass through inMap, and changedIn gets the new values together with those read
 * before the dialog opened.
 */
import type { FormField } from '#ui';
import { HubPart } from '../../hub-part';
import { changedIn, inMap } from '../../saving/changes';

export const USUAL_DINE_IN_NOTICE = 'Dine-in orders should be placed in the restaurant. Please follow the restaurant instructions.';

const longText = (placeholder: string, value?: string): FormField => ({ type: 'textarea', placeholder, value });

/** What customers are told before and after they order, how much they must order, and the fees. */
export class CustomerOrders extends HubPart {
  async editTakeawayMessage() {
    const msg = longText('Takeaway message for customer', this.settings.shopoptions.takeawayMessage);
    const entered = await this.questions.askValues({ header: 'Takeaway Message', fields: { msg }, ok: 'Save' });
    // The check is on the answer as a whole, not on the text in it, so a message that was emptied
    // still reaches the save.
    if (entered) await this.settings.copy.save({ takeawayMessage: entered.msg });
  }

  async dineinInShopOnlyMessage() {
    // The usual notice is only the placeholder. Confirming an empty field therefore does not store
    // this sentence as the shop's own message.
    const msg = longText(USUAL_DINE_IN_NOTICE, this.settings.shopoptions.dineinOnlyInShopMsg);
    const entered = await this.questions.askValues({ header: 'Shop notice for app dine-in users', fields: { msg }, ok: 'Save' });
    if (entered) await this.settings.copy.save({ dineinOnlyInShopMsg: entered.msg });
  }

  async setOrderdoneMessage() {
    const shown = this.settings.shopoptions.customer_options;
    const entered = await this.questions.askValues({
      header: 'Message to customer',
      message: 'Display the message on the screen of finished ordering',
      fields: {
        generalmsg: longText('General Message (all order types)', shown.ordernotice_general),
        dineinmsg: longText("If it's dine-in order", shown.ordernotice_dinein),
        takeawaymsg: longText("If it's takeaway order", shown.ordernotice_takeaway),
        deliverymsg: longText("If it's delivery order", shown.ordernotice_delivery),
      },
      ok: 'Confirm',
    });
    if (!entered) return;
    // The dialog's field names differ from the stored keys. The answers are renamed here so that
    // both sides given to changedIn carry the same keys.
    const notices = {
      ordernotice_general: entered.generalmsg,
      ordernotice_dinein: entered.dineinmsg,
      ordernotice_takeaway: entered.takeawaymsg,
      ordernotice_delivery: entered.deliverymsg,
    };
    await this.settings.copy.save(inMap('customer_options', changedIn(notices, shown)));
  }

  async setMinimumOrder() {
    const shown = this.settings.shopoptions.cart_option;
    const entered = await this.questions.askValues({
      header: 'Set Minimum Order',
      message: '1. Set minimum order count\n2. Set Title when less than the minimum order\n3. Set Message when less than the minimum order',
      fields: {
        minimumOrderCount: { type: 'number', min: 0, placeholder: 'Minimum order count (number only)', value: shown.minimumOrderCount },
        minimumOrderAlertTitle: { placeholder: 'Title', value: shown.minimumOrderAlertTitle },
        minimumOrderAlertMessage: longText('Message', shown.minimumOrderAlertMessage),
      },
      ok: 'Confirm',
    });
    if (!entered) return;
    // Where no count was ever set, the usual one holds; an empty one turns it off.
    const isNew = this.settings.shopoptions.cart_option.minimumOrderCount === undefined;
    const { minimumOrderCount } = entered;
    // Where no count was set, the typed one is put in explicitly, even if it is empty, because
    // leaving it out would keep the usual minimum in force. Where a count exists, isNew is false,
    // its spread adds nothing, and only what changedIn returns is saved.
    await this.settings.copy.save(inMap('cart_option', { ...(isNew && { minimumOrderCount }), ...changedIn(entered, shown) }));
  }

  async setSpecificOrder() {
    const shown = this.settings.shopoptions.cart_option;
    const entered = await this.questions.askValues({
      header: 'Set Specific Order',
      message: '1. Set Title when specific order not ordered prior\n2. Set Message when specific order not ordered prior',
      fields: {
        specificOrderAlertTitle: { placeholder: 'Title', value: shown.specificOrderAlertTitle },
        specificOrderAlertMessage: longText('Message', shown.specificOrderAlertMessage),
      },
      ok: 'Confirm',
    });
    // The fields are named like the stored keys, so the answer can be compared with the map
    // without renaming.
    if (entered) await this.settings.copy.save(inMap('cart_option', changedIn(entered, shown)));
  }

  async customerfee() {
    const shown = this.settings.shopoptions.customer_options;
    // Builds one percentage field; the label is used again in the placeholder, so "App fee rate"
    // hints "App fee rate (%)".
    const rate = (label: string, value?: number | null): FormField => ({
      type: 'number',
      min: 0,
      label,
      placeholder: `${label} (%)`,
      value,
    });
    const entered = await this.questions.askValues({
      header: 'Processing Rate',
      message: 'appFeeRate\ncustomerFeeRate\nappFeeRateForTakeaway\ncustomerFeeRateForTakeaway',
      fields: {
        appFeeRate: rate('App fee rate', shown.appFeeRate),
        customerFeeRate: rate('Customer fee rate', shown.customerFeeRate),
        appFeeRateForTakeaway: rate('App Takeaway Fee', shown.appFeeRateForTakeaway),
        customerFeeRateForTakeaway: rate('Customer Takeaway Fee', shown.customerFeeRateForTakeaway),
      },
      ok: 'Save',
    });
    if (!entered) return;
    // The dialog gives text, and the shop keeps numbers or null. "2.5" becomes 2.5; an empty field
    // gives 0 and unreadable text gives NaN, and both turn into null. A typed 0 becomes null as
    // well, so "no fee" has a single stored form.
    const typed = (rate: string) => Number(rate) || null;
    const rates = {
      appFeeRate: typed(entered.appFeeRate),
      customerFeeRate: typed(entered.customerFeeRate),
      appFeeRateForTakeaway: typed(entered.appFeeRateForTakeaway),
      customerFeeRateForTakeaway: typed(entered.customerFeeRateForTakeaway),
    };
    // A cleared rate arrives here as null rather than being left out, so it can be compared with
    // the old rate and overwrite it.
    await this.settings.copy.save(inMap('customer_options', changedIn(rates, shown)));
  }
}
