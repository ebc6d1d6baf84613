import type { FormField } from '#ui';
import type { RegisterPage } from '../../register.page';
import { changedIn, inMap } from '../../saving/changes';

const longText = (placeholder: string, value?: string): FormField => ({ type: 'textarea', placeholder, value });

export async function setOrderNotices(page: RegisterPage) {
  const shown = page.shopoptions.customer_options;
  const entered = await page.askValues({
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
  const notices = {
    ordernotice_general: entered.generalmsg,
    ordernotice_dinein: entered.dineinmsg,
    ordernotice_takeaway: entered.takeawaymsg,
    ordernotice_delivery: entered.deliverymsg,
  };
  await page.save(inMap('customer_options', changedIn(notices, shown)));
}

export async function setMinimumOrder(page: RegisterPage) {
  const shown = page.shopoptions.cart_option;
  const entered = await page.askValues({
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
  const isNew = page.shopoptions.cart_option.minimumOrderCount === undefined;
  const { minimumOrderCount } = entered;
  await page.save(inMap('cart_option', { ...(isNew && { minimumOrderCount }), ...changedIn(entered, shown) }));
}

export async function setSpecificOrder(page: RegisterPage) {
  const shown = page.shopoptions.cart_option;
  const entered = await page.askValues({
    header: 'Set Specific Order',
    message: '1. Set Title when specific order not ordered prior\n2. Set Message when specific order not ordered prior',
    fields: {
      specificOrderAlertTitle: { placeholder: 'Title', value: shown.specificOrderAlertTitle },
      specificOrderAlertMessage: longText('Message', shown.specificOrderAlertMessage),
    },
    ok: 'Confirm',
  });
  if (entered) await page.save(inMap('cart_option', changedIn(entered, shown)));
}

export async function setFeeRates(page: RegisterPage) {
  const shown = page.shopoptions.customer_options;
  const rate = (label: string, value?: number | null): FormField => ({ type: 'number', min: 0, label, placeholder: `${label} (%)`, value });
  const entered = await page.askValues({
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
  const typed = (rate: string) => Number(rate) || null;
  const rates = {
    appFeeRate: typed(entered.appFeeRate),
    customerFeeRate: typed(entered.customerFeeRate),
    appFeeRateForTakeaway: typed(entered.appFeeRateForTakeaway),
    customerFeeRateForTakeaway: typed(entered.customerFeeRateForTakeaway),
  };
  await page.save(inMap('customer_options', changedIn(rates, shown)));
}
