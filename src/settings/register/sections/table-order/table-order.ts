/*
 * Functions that ask about the table-order settings of a shop and save the answers, each working
 * on the `RegisterPage` it is given. They read `page.shopoptions`, ask through the page, do
 * nothing when the question is dismissed, and otherwise call `page.save` with the changed keys.
 * The mode questions run through `chooseMode`; the pay flags of single tables are cleared through
 * `changeLayout`, because they belong to the cells of the floor.
 */
import type { PosOptions } from '#records';
import { type AlertOptions, rich } from '#ui';
import type { RegisterPage } from '../../register.page';
import { changedIn, inMap } from '../../saving/changes';
import { changeLayout } from '../layout';

/**
 * Limits `chooseMode` to these keys of `POS_options`; the type of the choices follows from the
 * key, so a value that the key does not accept fails to compile.
 */
type Mode = 'displayProcess' | 'tableOrderPayMode' | 'tableOrderCustomerInfo';

/** A stored value that is not on offer leaves every choice unticked, and "Save" then changes nothing. */
async function chooseMode<Key extends Mode>(
  page: RegisterPage,
  key: Key,
  alert: AlertOptions,
  choices: [label: string, value: PosOptions[Key]][],
) {
  // A missing value and `false` both count as 0, which ticks "Off" whether that choice holds
  // `false` or 0.
  const stored = Number(page.shopoptions.POS_options[key] ?? 0);
  // The label is only shown; what comes back is the record, for example `{ displayProcess: 2 }`,
  // with the key already in place for saving.
  const options = choices.map(([label, value]) => ({ label, value: { [key]: value }, checked: Number(value) === stored }));
  const chosen = await page.ask(messages => messages.choose({ ...alert, options, ok: 'Save' }));
  if (chosen) await page.save(inMap('POS_options', chosen));
}

export function displayProcessFunc(page: RegisterPage) {
  const forAll = rich`Table customer can see what they ordered<br />(QR order & Customer Tablet)`;
  const message = page.isDeveloper
    ? rich`${forAll}<br />* Display with process:<br />Customer order should be processed by 4 steps<br />(Confirm with time / preparing / ready / done)`
    : forAll;
  // The tuple type is spelled out so that `false`, 2 and the later 4 are checked against what
  // `displayProcess` may hold.
  const choices: [string, PosOptions['displayProcess']][] = [
    ['Off', false],
    ['Display', 2],
  ];
  // Added after the usual choices, so it comes last and is offered to developers alone.
  if (page.isDeveloper) choices.push(['Display with process (dev)', 4]);
  return chooseMode(page, 'displayProcess', { header: 'Order History', message }, choices);
}

export const setTableOrderPayMode = (page: RegisterPage) =>
  chooseMode(page, 'tableOrderPayMode', { header: 'Table order pay mode', message: 'Table customer should be paid when table order' }, [
    ['Off', 0],
    ['Card pay', 1],
    ['Card / Cash pay', 2],
  ]);

export const setTableOrderCustomerInfo = (page: RegisterPage) =>
  chooseMode(
    page,
    'tableOrderCustomerInfo',
    { header: 'Table order Customer info', message: 'Table customer should be entered when table order' },
    [
      ['Off', 0],
      ['Phone number', 1],
    ],
  );

export async function clearIndividualPaymode(page: RegisterPage) {
  // Every cell gets `apppayRequired: false`, whether or not it was set, and keeps its other fields
  // through the copy.
  if (await page.ask(messages => messages.confirm({ header: 'Clear Individual Paymode', ok: 'Clear' })))
    await changeLayout(page, cells => cells.map(cell => ({ ...cell, apppayRequired: false })));
}

export async function setTableorderPaymentInform(page: RegisterPage) {
  const placeholder = 'e.g. In cash payment, Please make your payment first right after placing order.';
  const values = await page.askValues({
    header: 'Inform for table order payment',
    message: 'It will be displayed below the selection of payment method.',
    fields: { paymentMsg: { type: 'textarea', placeholder, value: page.shopoptions.cart_option.paymentMsg } },
    ok: 'Save',
  });
  // `inMap` addresses entries of `cart_option`, so the answer holds `paymentMsg` alone and its
  // neighbours are not sent along.
  if (values) await page.save(inMap('cart_option', values));
}

export async function setSkipPaymentButton(page: RegisterPage) {
  const values = await page.askValues({
    header: 'Set skip payment button name for table order',
    message: '(admin)',
    fields: { tablePaySkipButton: { placeholder: 'default. Pay Cash On Counter', value: page.shopoptions.cart_option.tablePaySkipButton } },
    ok: 'Save',
  });
  if (values) await page.save(inMap('cart_option', values));
}

export async function setSkipPaymentAlert(page: RegisterPage) {
  // May be undefined as long as no alert was set; the fields then start without a value.
  const stored = page.shopoptions.cart_option.tablePaySkipAlert;
  const values = await page.askValues({
    header: 'Set skip payment alert for table order',
    message: '(admin)',
    fields: {
      title: { placeholder: 'Title', value: stored?.title },
      message: { type: 'textarea', placeholder: 'Message', value: stored?.message },
      confirm: { placeholder: 'Button', value: stored?.confirm },
    },
    ok: 'Save',
  });
  // Title, message and button text are stored as one object under a dotted key. An answer with
  // only the title changed still writes all three, plus the `type`.
  if (values) await page.save({ 'cart_option.tablePaySkipAlert': { type: 'tablePaySkipAlert', ...values } });
}

/** Null stands for the usual time. */
const typedHours = (text: string) => (Number.isFinite(Number(text)) && Number(text) > 0 ? Number(text) : null);

export async function expireTableOrderTime(page: RegisterPage) {
  // Taken before the dialog opens: the same two values are shown in it and later tell which
  // answers are new.
  const { autoExpireTime, autoRestoreTime } = page.shopoptions.POS_options;
  const values = await page.askValues({
    header: 'Table Order Expiring',
    fields: {
      expire: { label: 'Expiring Time', placeholder: 'Expiring Time (default: 3h)', value: autoExpireTime },
      restore: { label: 'Resotring Time', placeholder: 'Resotring Time (default: 6h)', value: autoRestoreTime },
    },
    ok: 'Save',
  });
  if (!values) return;
  // Drops the hours that still equal what was shown, so saving a new restore time does not write
  // back an old expire time.
  const typed = changedIn({ autoExpireTime: values.expire, autoRestoreTime: values.restore }, { autoExpireTime, autoRestoreTime });
  // With only "8" typed for restoring, `typed` holds `autoRestoreTime` alone and the saved value
  // is the number 8; text that is no positive number is saved as null.
  await page.save(inMap('POS_options', Object.fromEntries(Object.entries(typed).map(([name, text]) => [name, typedHours(text)]))));
}
