/*
 * Offers the actions of the customer tablet settings as functions that work on a RegisterPage
 * handed to them. They keep no state of their own: current values come from page.shopoptions, and
 * questions go through page.ask or page.askValues. Locks are written into the table cells with
 * changeLayout, and the remaining options into the clienttablet_options map with store. lockState
 * stands apart, as it only turns a list of cells into words.
 */
import type { TableCell } from '#records';
import { isPseudoCell } from '#records/layout';
import { rich } from '#ui';
import type { RegisterPage } from '../../register.page';
import { inMap, type OptionsOf } from '../../saving/changes';
import { changeLayout, tableList } from '../layout';

/**
 * Margins must stay below this number, so 99 is the largest whole one that is stored.
 */
const LARGEST_MARGIN = 100;
const ITEM_LIMITS = [3, 5, 10, 15];

/**
 * Callers name only the options they change; inMap places them under clienttablet_options.
 */
const store = (page: RegisterPage, options: OptionsOf<'clienttablet_options'>) => page.save(inMap('clienttablet_options', options));

/** The words of the row with the two locks. A tablet that is locked for its payment counts as locked. */
export function lockState(layout: readonly TableCell[]) {
  // Without this filter, a pseudo cell that has no lock would count as an open table, and "All
  // Tables Locked" could not appear.
  const cells = layout.filter(cell => !isPseudoCell(cell));
  const locked = cells.filter(cell => cell.clientTabletLock);
  const open = cells.filter(cell => !cell.clientTabletLock);
  if (!open.length) return { label: 'All Tables Locked' };
  if (!locked.length) return { label: 'All Tables Opened' };
  // The label introduces the locked tables, so the help starts directly with their list: for table
  // 4 locked and 5 and 6 open, without names, "4", "Opened Tables:" and "5 / 6".
  return { label: 'Locked Tables:', help: `${tableList(locked)}\nOpened Tables:\n${tableList(open)}` };
}

export async function toggleClientTabletLock(page: RegisterPage, clientTabletLock: boolean) {
  // A shop without cells has nothing to lock, so it gets a toast instead of a confirmation.
  if (!page.shopoptions.gridSet.length) return page.presentToast("Sorry, Couldn't find table datas");
  const message = clientTabletLock ? 'All customer tablet will be locked.' : 'All customer tablet will open.';
  // The chosen value goes into every cell, whatever lock it had, including one for a payment.
  // openLockedTablets is narrower and changes only cells whose lock is exactly true.
  if (await page.ask(messages => messages.confirm({ header: 'Customer Tablet Screen', message, ok: 'Confirm' })))
    await changeLayout(page, cells => cells.map(cell => ({ ...cell, clientTabletLock })));
}

/** The board no longer offers to open them. One that is locked for its payment opens by itself. */
export const openLockedTablets = (page: RegisterPage) =>
  changeLayout(page, cells => cells.map(cell => (cell.clientTabletLock === true ? { ...cell, clientTabletLock: false } : cell)));

export async function setClienttabletMessage(page: RegisterPage) {
  const value = page.shopoptions.clienttablet_options.welcomeMessages;
  const values = await page.askValues({
    header: 'Message on customer tablet',
    fields: { welcomeMessages: { type: 'textarea', label: 'Message', placeholder: 'Messages', value } },
    ok: 'Save',
  });
  // The field bears the name of the stored option, so the answer can be saved as it is.
  if (values) await store(page, values);
}

export async function whenCustomerPay(page: RegisterPage) {
  const buttons = ['Call Attendant', 'Inform go to counter', 'Cancel'] as const;
  const choice = await page.ask(messages => messages.sheet({ header: 'Checkout button works as', buttons }));
  // null takes away a mode stored earlier. The counter choice saves nothing yet, because its
  // message has to be asked first.
  if (choice === 'Call Attendant') await store(page, { checkoutWorks: null });
  else if (choice) await informCounterMessage(page);
}

async function informCounterMessage(page: RegisterPage) {
  const value = page.shopoptions.clienttablet_options.checkoutMessage;
  const values = await page.askValues({
    header: 'Checkout message',
    message: rich`Customer get to see this message<br />when press checkout button to pay`,
    fields: { checkoutMessage: { label: 'Message', placeholder: 'Please go to the counter to checkout', value } },
    ok: 'Save',
  });
  // Both options go in one save, so the mode does not change when the message dialog is left
  // without an answer.
  if (values) await store(page, { checkoutWorks: 'informCounter', ...values });
}

export async function setClienttabletOption(page: RegisterPage) {
  const { screenMargin, screenBgcolor } = page.shopoptions.clienttablet_options;
  const values = await page.askValues({
    header: 'Customer Tablet',
    fields: {
      margin: { type: 'number', label: 'Margin', placeholder: 'e.g. 15 (numbers only)', value: screenMargin },
      colour: { label: 'Background color', placeholder: 'e.g. #afafaf', value: screenBgcolor },
    },
    ok: 'Save',
  });
  if (!values) return;
  const { margin, colour } = values;
  // Values outside the rule become null rather than being refused: "40" stays "40", while "250",
  // an empty margin or one that is not a number clears the setting. An empty colour is cleared
  // likewise.
  await store(page, { screenMargin: margin && Number(margin) < LARGEST_MARGIN ? margin : null, screenBgcolor: colour || null });
}

export async function maxItemsOnceToggler(page: RegisterPage) {
  const limits = ITEM_LIMITS.map(value => ({ text: `${value} items`, value }));
  const buttons = [{ text: 'OFF', role: 'destructive', value: null } as const, ...limits, 'Cancel' as const];
  const maxItemsOnce = await page.ask(messages => messages.sheet({ header: 'How many items can be ordered at once?', buttons }));
  // null is a real answer here, the one that OFF gives, so a simple truth test would make it
  // impossible to switch the limit off.
  if (maxItemsOnce !== undefined && maxItemsOnce !== 'Cancel') await store(page, { maxItemsOnce });
}
