/** How the counter works: the choices behind the chips of "POS Setting" and "POS Option". */
import { customoptionModal, plateitemModal } from '#menu';
import { ordersOfDay } from '#pos/orders';
import { businessDay, deepCopy, type PosOptions, type PosType, toDate } from '#records';
import type { RegisterPage } from '../../register.page';
import { inMap } from '../../saving/changes';

/** A business day that starts later than this is the platform's to set. */
const LAST_USUAL_HOUR = 6;

export const cashpadNames = { cashselect: 'Cash Selection', numberinput: 'Number Input', dollarinput: 'Dollar Input' };

export const hourLabel = (hour: number) => (hour < 12 ? `AM ${hour}` : `PM ${hour - 12}`);

export async function togglePosType(page: RegisterPage, type: PosType) {
  await page.save({ POSTYPE: page.shopoptions.POSTYPE !== type && type, POSON: null });
}

export async function setResettime(page: RegisterPage) {
  const options = Array.from({ length: page.isPlatformStaff ? 24 : LAST_USUAL_HOUR + 1 }, (_, value) => ({
    value,
    text: hourLabel(value) + (value > LAST_USUAL_HOUR ? ' (adm/dev)' : ''),
  }));
  const picked = await page.ask(messages => messages.pick({ ok: 'Ok', columns: [{ label: 'resettime', options }] }));
  if (!picked || !(await mayCloseAt(page, picked[0].value))) return;
  page.nowsaving = true;
  await page.save({ resettime: picked[0].value });
  page.nowsaving = false;
}

/** Boards and kitchens show one business day: open orders from before it would be neither cooked nor paid. */
async function mayCloseAt(page: RegisterPage, resettime: number) {
  const { db, shopkey, shopoptions, heldInView } = page;
  const now = new Date();
  const ongoing = ordersOfDay({ shopkey, day: businessDay(now, shopoptions.resettime), ongoingOnly: true });
  const open = await heldInView.latest(
    'orders',
    db.currentList(ongoing).catch(() => []),
  );
  const { start } = businessDay(now, resettime);
  const lost = open.flatMap(({ data: { orderinfo } }) => ((toDate(orderinfo.orderdate) ?? now) < start ? `#${orderinfo.orderno}` : []));
  const message = `These open orders will count for the day before, and leave the order board: ${lost.join(', ')}`;
  return !lost.length || page.ask(messages => messages.confirm({ header: 'Open orders exist', message, ok: 'Change' }));
}

export async function changeCashpad(page: RegisterPage) {
  const options = (['cashselect', 'numberinput', 'dollarinput'] as const).map(value => ({
    value,
    label: `${cashpadNames[value]} Keypad`,
    checked: value === page.shopoptions.POS_options.cashpad,
  }));
  const cashpad = await page.ask(messages =>
    messages.choose({ header: 'Select Cashpad', message: 'Keypad will be applied all devices', options, ok: 'Confirm' }),
  );
  if (cashpad) await page.save({ 'POS_options.cashpad': cashpad });
}

export async function selectDoneAndClear(page: RegisterPage) {
  const way = (text: string, chosen: PosOptions) => ({ text, value: { doneAndProcessdone: null, finaliseCheckout: null, ...chosen } });
  const ways = [
    way('Not set', {}),
    way('Keep Off', { doneAndProcessdone: false }),
    way('Keep On', { doneAndProcessdone: true }),
    way('Finalise Checkout', { finaliseCheckout: true }),
  ];
  const chosen = await page.ask(messages => messages.sheet({ header: 'Clear after payment', buttons: [...ways, 'Cancel'] }));
  if (typeof chosen === 'object') await page.save(inMap('POS_options', chosen));
}

export async function selectShowUnpaid(page: RegisterPage) {
  const showUnpaid = await page.ask(messages =>
    messages.sheet({
      header: 'Select Unpaid Display with ',
      buttons: [
        { text: 'Underline', value: true },
        { text: 'Outline', value: 'outline' },
        { text: 'OFF', value: false, role: 'destructive' },
      ],
    }),
  );
  if (showUnpaid !== undefined) page.togglePOSoptions({ showUnpaid });
}

export async function chooseTempBillLocation(page: RegisterPage) {
  const onServer = page.shopoptions.POS_options.tempbilllocation === 'server';
  const location = await page.ask(messages =>
    messages.choose<'device' | 'server'>({
      header: 'Temp bill save Location',
      message: 'Temp bill save to device or server',
      options: [
        { label: 'Device (default)', value: 'device', checked: !onServer },
        { label: 'Server', value: 'server', checked: onServer },
      ],
      ok: 'Save',
    }),
  );
  if (location) await page.save({ 'POS_options.tempbilllocation': location });
}

export async function setSurcharge(page: RegisterPage) {
  const entered = await page.askValues({
    header: 'Set surcharge for today.',
    subHeader: 'Type surcharge rate as percent.',
    message: 'Set 0 to disable, any number for enable.',
    fields: { val: { type: 'number', min: 0, max: 100, placeholder: 'Only number' } },
    ok: 'Confirm',
  });
  if (!entered?.val) return;
  const typed = Number(entered.val);
  if (Number.isNaN(typed)) await page.ask(messages => messages.alert({ message: 'Please insert number only.' }));
  else await page.save({ surcharge: Math.trunc(Math.min(Math.max(typed, 0), 100)) });
}

export async function setCardSurcharge(page: RegisterPage) {
  const entered = await page.askValues({
    header: 'Set Card Fee',
    fields: { cardfee: { type: 'number', label: 'Card fee', placeholder: '% (number only)', attributes: { inputmode: 'decimal' } } },
    ok: 'Done',
  });
  if (!entered) return;
  const fee = Number(entered.cardfee);
  await page.save({ 'POS_options.cardSurcharge': fee > 0 && fee < 100 ? fee : 0 });
}

export function openPlates(page: RegisterPage) {
  const { plateitem, plateitemList } = page.shopoptions;
  return page.dialogs.open(page.heldInView, plateitemModal, { key: page.shopkey, plateitem, plateitemList: deepCopy(plateitemList) });
}

export function openAddOnOptions(page: RegisterPage) {
  const { globalOptions, globalOptionsKeepopen } = page.shopoptions;
  const inputs = { shopdata: deepCopy({ globalOptions, globalOptionsKeepopen }), editmode: true, editmodeOnly: true };
  return page.dialogs.open(page.heldInView, customoptionModal, inputs, { backdropDismiss: true });
}
