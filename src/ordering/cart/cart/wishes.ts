import { inject } from '@angular/core';
import { KeptCart } from '#app';
import { serviceTypeOf, shopClock, wallClock } from '#records';
import { objectionToTime, type OrderRequest } from '#records/sale';
import type { FormField } from '#ui';
import { lineNotices } from '../checkout/ordering-rules';
import { orderNote } from '../checkout/order-note';
import { getdatepickarray, type PickupTime, pickupTimeOf, wantedAt } from '../checkout/pickup-time';
import { paxPopover } from '../dialogs';
import { REASONS } from './refusals';
import type { Visit } from './visit';

const MOST_GUESTS = 100;
const CUSTOMER_TABLET = '/orderrecords/clienttablet';

/**
 * What the customer tells the shop beside the dishes: a note, the time, the number of guests. Somebody who has written of an allergy does not look
 * at the note again when he has added more, or tries once more, so `KeptCart` has it all.
 */
export class Wishes {
  useCustomerNo = false;
  private readonly kept = inject(KeptCart);

  constructor(private readonly visit: Visit) {}

  // The note

  get comment(): string | null {
    return this.kept.form.comment ?? null;
  }
  set comment(comment: string | null) {
    this.kept.type({ comment });
  }

  /** The answer to the question that the table's QR link asks. */
  get customMemo(): string {
    const { question, customMemo } = this.kept.form;
    return (question === this.visit.gv.cartcustom?.label && customMemo) || '';
  }
  set customMemo(customMemo: string) {
    this.kept.type({ customMemo, question: this.visit.gv.cartcustom?.label });
  }

  /** The shop's own people keep the note when it is switched off for customers. */
  get takesNote() {
    const { cart_option, isStaff, gv } = this.visit;
    return !cart_option.disableOrdernote || (isStaff && gv.currentScreenUrl !== CUSTOMER_TABLET);
  }

  get notePlaceholder(): string {
    if (!this.visit.isOnline) return 'Optional';
    return this.visit.pickup === 'pickup' ? 'e.g. pickup time or etc' : 'Note to the restaurant';
  }

  /** With all that the kitchen is told. */
  get note() {
    const { comment, customMemo, pickupTime } = this;
    return orderNote({ pickupTime, customMemo, tag: this.visit.gv.cartcustom?.tag, comment });
  }

  /** Where a delivery goes: the customer's saved place, if it is known on the map. */
  get destination(): OrderRequest['delivery'] {
    const { address, lat, lng, position } = this.visit.gv.locsetting;
    const [latitude, longitude] = [lat ?? position?.geopoint.latitude, lng ?? position?.geopoint.longitude];
    if (this.visit.pickup !== 'delivery' || !address || latitude == null || longitude == null) return undefined;
    return { address, latitude, longitude, ordernote: this.comment };
  }

  /** Asks until it is answered, or the cart has gone. */
  async showCustomAlert() {
    const { gv, messages, held } = this.visit;
    const { label, inputholder, inputmode } = gv.cartcustom ?? {};
    while (!this.customMemo) {
      const question = messages.form({
        header: 'Required Info',
        message: label,
        fields: { ip: { placeholder: inputholder ?? '', type: (inputmode || 'text') as FormField['type'] } },
        buttons: ['Done'],
        backdropDismiss: false,
      });
      held.open('question', () => question.dismiss);
      this.customMemo = (await held.latest('answer', question))?.values.ip.trim() ?? '';
      if (!this.customMemo) this.visit.presentToast('Please fill in the field.');
    }
  }

  haveNoticeRequiredItems() {
    const message = lineNotices(this.visit.entry.item);
    if (message) void this.visit.messages.alert({ header: 'Notice', message, buttons: [] });
  }

  // The time

  /** Minutes, when the shop tells them for this order. */
  get preparingTime(): number | undefined {
    const { scannedQR, shopdata, pickup } = this.visit;
    return (!scannedQR && shopdata.preparingTimeDisplay?.[serviceTypeOf(pickup)] && Number(shopdata.preparingTime)) || undefined;
  }

  notifyPreparingTime() {
    void this.visit.messages.alert({
      header: 'Preparing Time',
      message:
        'The estimated time is the preparation time\nper customer expected by the store.\n\nDepending on your order, the time may take less or more.',
      buttons: ['Okay'],
    });
  }

  get scheduleOrderTime(): PickupTime | undefined {
    return this.kept.form.scheduleOrderTime;
  }
  set scheduleOrderTime(scheduleOrderTime: PickupTime | undefined) {
    this.kept.type({ scheduleOrderTime });
  }

  get scheduleOrderType(): 'asap' | 'schedule' {
    return this.scheduleOrderTime ? 'schedule' : 'asap';
  }

  /** Who has gone back to the menu and now wants a delivery is no longer asked for the time. */
  private get pickupTime() {
    return this.visit.pickup === 'delivery' ? undefined : this.scheduleOrderTime;
  }

  get wantedAt() {
    return this.pickupTime && wantedAt(this.pickupTime);
  }

  async showOrderScheduler(choice: 'asap' | 'schedule' = 'schedule'): Promise<void> {
    const { shopdata, messages } = this.visit;
    if (choice === 'asap') {
      this.scheduleOrderTime = undefined;
      return;
    }

    const now = () => shopClock(shopdata, new Date());
    const columns = getdatepickarray(now(), this.scheduleOrderTime, shopdata.openhours);
    if (!columns[0].options.length) {
      this.visit.presentToast('The restaurant is closed all week.');
      return this.showOrderScheduler('asap');
    }
    const picked = await messages.pick({ columns });
    this.scheduleOrderTime = picked && pickupTimeOf(picked[0], picked[1]);
    // The wheels turn one by one, so they offer each time on all days.
    const objection = this.wantedAt && objectionToTime(shopdata, wallClock(this.wantedAt), now());
    if (!objection) return;
    this.visit.presentToast(REASONS[objection]);
    return this.showOrderScheduler();
  }

  // The guests

  get asksGuestCount() {
    return this.useCustomerNo && this.visit.pickup === 'dinein' && (this.visit.tableType ?? 'dinein') === 'dinein';
  }

  get hasPaxVariableMenu() {
    return this.visit.terms.checksRules ? this.visit.entry.item.filter(line => line.appliedPax) : [];
  }

  adjustNumberPeople(up: boolean) {
    if (this.hasPaxVariableMenu.length) return this.unableChangePeopleAlert();
    this.countGuests(Math.min(Math.max(this.visit.pax + (up ? 1 : -1), 1), MOST_GUESTS));
  }

  async setpax_cart(event: Event) {
    if (this.hasPaxVariableMenu.length) return this.unableChangePeopleAlert();
    const { data } = await this.visit.dialogs.open(this.visit.held, paxPopover, {}, { event });
    if (data) this.countGuests(Number(data.pax));
  }

  private countGuests(pax: number) {
    this.visit.pax = pax;
    this.kept.type({ pax });
  }

  unableChangePeopleAlert() {
    void this.visit.messages.alert({
      header: 'Disable to change number of customers',
      message: 'Please ask to adjust the number of customers at the counter if necessary.',
    });
  }
}
