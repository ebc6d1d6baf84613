/*
 * Edits the pickup board's message, order types and visible parts on behalf of the page it is
 * given. The page supplies the stored values, asks the question and saves the answer, so nothing
 * is kept here between calls. Both flag editors go through one helper that returns a complete set
 * of flags.
 */
import type { Choice } from '#ui';
import type { RegisterPage } from '../../register.page';

export async function setMessage(page: RegisterPage) {
  const message = await page.ask(messages =>
    messages.prompt({
      header: 'Message on the Pickupboard',
      message: '(eg. Greetings, Notice, Warning or etc)',
      field: { type: 'textarea', placeholder: 'Enter messages on pickup board', value: page.shopoptions.pickupboard_message },
      ok: 'Confirm',
    }),
  );
  // Compared with undefined because an empty message is a valid answer that clears the board's
  // text.
  if (message !== undefined) await page.save({ pickupboard_message: message });
}

export async function setOrderTypes(page: RegisterPage) {
  const shown = await askForFlags(page, 'Order type to display on the pickupboard', page.shopoptions.pickupboard_ordertype, [
    { label: 'Dine-in', value: 'dinein' },
    { label: 'Takeaway', value: 'takeaway' },
    { label: 'Delivery', value: 'delivery' },
  ]);
  if (shown) await page.save({ pickupboard_ordertype: shown });
}

export async function setParts(page: RegisterPage) {
  const shown = await askForFlags(page, 'Display on the pickup board', page.shopoptions.pickupboard_orderstate, [
    { label: page.isAdmin ? 'New Order (admin)' : 'New Order', value: 'neworder', disabled: !page.isAdmin },
    { label: 'Preparing Order', value: 'preparing' },
    { label: 'Ready Order', value: 'ready' },
    { label: 'Logo and Message', value: 'message' },
  ]);
  if (shown) await page.save({ pickupboard_orderstate: shown });
}

/** A tick box for each flag; the answer has them all, on or off. */
async function askForFlags<Flag extends string>(
  page: RegisterPage,
  header: string,
  flags: Partial<Record<Flag, boolean | null>>,
  boxes: Choice<NoInfer<Flag>>[],
) {
  // The double negation makes a plain boolean of flags that are null or were never stored.
  const options = boxes.map(box => ({ ...box, checked: !!flags[box.value] }));
  const ticked = await page.ask(messages => messages.chooseMany({ header, options, ok: 'Confirm' }));
  // Going through the boxes gives unticked flags an explicit false; a cancelled question stays
  // undefined, so callers save nothing.
  return ticked && Object.fromEntries(boxes.map(({ value }) => [value, ticked.includes(value)]));
}
