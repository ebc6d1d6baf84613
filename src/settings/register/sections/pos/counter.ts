/*
 * Puts one counter setting at a time to the person and stores the answer with the shop. The usual
 * path is to read the present value from `settings.shopoptions`, ask through `questions`, and hand
 * just the changed fields to `settings.copy.save`; a dialog closed without an answer changes
 * nothing. The closing hour has one more step, since open orders are looked up before it is saved.
 * The plate and custom option settings go another way: their dialogs get copies to work on, and
 * nothing is saved here afterwards.
 */
import { inject } from '@angular/core';
import { customoptionModal, plateitemModal } from '#menu';
import { ordersOfDay } from '#pos/orders';
import { businessDay, deepCopy, type PosOptions, type PosType, toDate } from '#records';
import { Dialogs } from '#ui';
import { HubPart } from '../../hub-part';
import { inMap } from '../../saving/changes';

/** A business day that starts later than this is the platform's to set. */
const LAST_USUAL_HOUR = 6;

export const cashpadNames = { cashselect: 'Cash Selection', numberinput: 'Number Input', dollarinput: 'Dollar Input' };

/**
 * Takes an hour from 0 to 23: 5 gives "AM 5" and 15 gives "PM 3".
 */
export const hourLabel = (hour: number) => (hour < 12 ? `AM ${hour}` : `PM ${hour - 12}`);

/** How the counter works: the choices behind the chips of "POS Setting" and "POS Option". */
export class Counter extends HubPart {
  private readonly dialogs = inject(Dialogs);
  /** A closing hour is on its way. */
  nowsaving = false;

  /**
   * Choosing the kind that is already set turns it off by storing false, while another kind
   * replaces it. POSON is reset to null in both cases, in the same save.
   */
  async togglePOSTYPE(type: PosType) {
    await this.settings.copy.save({ POSTYPE: this.settings.shopoptions.POSTYPE !== type && type, POSON: null });
  }

  get resettimetxt() {
    return hourLabel(this.settings.shopoptions.resettime);
  }

  async setResettime() {
    // The index of an entry is its hour. Platform staff get 0 to 23, others 0 to 6, and hours
    // above 6 carry the "(adm/dev)" mark.
    const options = Array.from({ length: this.settings.isPlatformStaff ? 24 : LAST_USUAL_HOUR + 1 }, (_, value) => ({
      value,
      text: hourLabel(value) + (value > LAST_USUAL_HOUR ? ' (adm/dev)' : ''),
    }));
    const picked = await this.questions.ask(messages => messages.pick({ ok: 'Ok', columns: [{ label: 'resettime', options }] }));
    // The hour is saved only when no open order would drop out of the day, or when the person
    // accepts that.
    if (!picked || !(await this.mayCloseAt(picked[0].value))) return;
    this.nowsaving = true;
    await this.settings.copy.save({ resettime: picked[0].value });
    this.nowsaving = false;
  }

  /** Boards and kitchens show one business day: open orders from before it would be neither cooked nor paid. */
  private async mayCloseAt(resettime: number) {
    const { shopkey, shopoptions } = this.settings;
    const now = new Date();
    // The orders are looked up by the closing hour still in force, because they are on the board
    // under that one. The new hour comes in below, to see which of them would fall out.
    const ongoing = ordersOfDay({ shopkey, day: businessDay(now, shopoptions.resettime), ongoingOnly: true });
    const open = await this.questions.heldInView.latest(
      'orders',
      this.db.currentList(ongoing).catch(() => []),
    );
    const { start } = businessDay(now, resettime);
    // An order is lost when it was placed before the new start of the day: if that start is 06:00
    // today, an open order from 04:00 is listed. One without a usable date counts as placed now.
    const lost = open.flatMap(({ data: { orderinfo } }) => ((toDate(orderinfo.orderdate) ?? now) < start ? `#${orderinfo.orderno}` : []));
    const message = `These open orders will count for the day before, and leave the order board: ${lost.join(', ')}`;
    // True without a question when nothing is lost; otherwise the person's answer decides.
    return !lost.length || this.questions.ask(messages => messages.confirm({ header: 'Open orders exist', message, ok: 'Change' }));
  }

  async changeCashpad() {
    const options = (['cashselect', 'numberinput', 'dollarinput'] as const).map(value => ({
      value,
      label: `${cashpadNames[value]} Keypad`,
      checked: value === this.settings.shopoptions.POS_options.cashpad,
    }));
    const cashpad = await this.questions.ask(messages =>
      messages.choose({ header: 'Select Cashpad', message: 'Keypad will be applied all devices', options, ok: 'Confirm' }),
    );
    // The dotted key names one entry inside POS_options, so the other options are not part of this
    // save.
    if (cashpad) await this.settings.copy.save({ 'POS_options.cashpad': cashpad });
  }

  async selectDoneAndClear() {
    // Both fields start as null and the choice overrides its own, so an earlier choice never
    // lingers beside the new one. "Keep On" stores doneAndProcessdone true and finaliseCheckout
    // null.
    const way = (text: string, chosen: PosOptions) => ({ text, value: { doneAndProcessdone: null, finaliseCheckout: null, ...chosen } });
    const ways = [
      way('Not set', {}),
      way('Keep Off', { doneAndProcessdone: false }),
      way('Keep On', { doneAndProcessdone: true }),
      way('Finalise Checkout', { finaliseCheckout: true }),
    ];
    const chosen = await this.questions.ask(messages => messages.sheet({ header: 'Clear after payment', buttons: [...ways, 'Cancel'] }));
    // The ways carry objects, so this test lets them through and stops the plain "Cancel" button
    // as well as a closed sheet.
    if (typeof chosen === 'object') await this.settings.copy.save(inMap('POS_options', chosen));
  }

  async selectShowUnpaid() {
    const showUnpaid = await this.questions.ask(messages =>
      messages.sheet({
        header: 'Select Unpaid Display with ',
        buttons: [
          { text: 'Underline', value: true },
          { text: 'Outline', value: 'outline' },
          { text: 'OFF', value: false, role: 'destructive' },
        ],
      }),
    );
    // "OFF" answers false, which must be stored too, so only undefined counts as no answer.
    if (showUnpaid !== undefined) this.settings.togglePOSoptions({ showUnpaid });
  }

  async tempbillLocation() {
    // Whatever is not 'server', a missing value included, is shown as the device default.
    const onServer = this.settings.shopoptions.POS_options.tempbilllocation === 'server';
    const location = await this.questions.ask(messages =>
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
    if (location) await this.settings.copy.save({ 'POS_options.tempbilllocation': location });
  }

  async surcharge() {
    const entered = await this.questions.askValues({
      header: 'Set surcharge for today.',
      subHeader: 'Type surcharge rate as percent.',
      message: 'Set 0 to disable, any number for enable.',
      fields: { val: { type: 'number', min: 0, max: 100, placeholder: 'Only number' } },
      ok: 'Confirm',
    });
    // An empty field ends here like a closed dialog. A typed "0" is non-empty text and goes on,
    // which is how the surcharge gets disabled.
    if (!entered?.val) return;
    const typed = Number(entered.val);
    if (Number.isNaN(typed)) {
      await this.questions.ask(messages => messages.alert({ message: 'Please insert number only.' }));
      return;
    }
    // The rate is held within 0 to 100 and then loses its decimals: 12.7 becomes 12, and 150
    // becomes 100.
    await this.settings.copy.save({ surcharge: Math.trunc(Math.min(Math.max(typed, 0), 100)) });
  }

  async setCardSurcharge() {
    const entered = await this.questions.askValues({
      header: 'Set Card Fee',
      fields: { cardfee: { type: 'number', label: 'Card fee', placeholder: '% (number only)', attributes: { inputmode: 'decimal' } } },
      ok: 'Done',
    });
    if (!entered) return;
    const fee = Number(entered.cardfee);
    // Decimals are kept here, so 1.5 stays 1.5. Whatever is not strictly between 0 and 100 becomes
    // 0 instead of the nearest limit: 100, an empty field, or text that is no number.
    await this.settings.copy.save({ 'POS_options.cardSurcharge': fee > 0 && fee < 100 ? fee : 0 });
  }

  openPlateitemSetting() {
    const { shopkey: key, shopoptions: shop } = this.settings;
    // The dialog gets its own copy of the list, so edits in it do not reach the live shop options.
    const inputs = { key, plateitem: shop.plateitem, plateitemList: deepCopy(shop.plateitemList) };
    return this.dialogs.open(this.questions.heldInView, plateitemModal, inputs);
  }

  openCustomOption() {
    const { globalOptions, globalOptionsKeepopen } = this.settings.shopoptions;
    const inputs = { shopdata: deepCopy({ globalOptions, globalOptionsKeepopen }), editmode: true, editmodeOnly: true };
    return this.dialogs.open(this.questions.heldInView, customoptionModal, inputs, { backdropDismiss: true });
  }
}
