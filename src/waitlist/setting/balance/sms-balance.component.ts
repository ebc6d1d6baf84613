/*
 * Shows how many charged SMS messages a shop sent in a month or a chosen range of days, and their
 * cost. The month buttons and the date search both end in getSmsBalanceData, which reads the
 * outbox, drops what is free and groups the rest by day; the totals are derived from that same
 * list. The start and end dates are shared by the buttons, the date picker and the search, and are
 * text like "2026-03-04", so comparing the strings compares the dates. A failed read leaves the
 * earlier figures in place.
 */
import { Component, DestroyRef, inject, Input, type OnInit } from '@angular/core';
import { Database, type Doc, Held } from '#platform';
import { amountText, dateAfter, dateIn, lastDayOf, monthAfter, type Shop, type SmsMessage, withZone } from '#records';
import { askOnce, Dialogs, Messages, modal, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal } from '#ui/datepicker';
import { chargeFor, getSmsBalanceDataByDay, isCharged, messagesOf, type SmsBalanceDay } from './balance';

const MOST_DAYS_BACK = 100;

const dayListModal = modal(() => import('../../smsbalance-tolist-byday/smsbalance-tolist-byday.page').then(m => m.SmsBalanceListModal), {
  cssClass: 'panel_modal',
});

/** How many waitlist messages the shop has sent in a period, and what they cost. */
@Component({
  selector: 'app-sms-balance',
  imports: [UiModule],
  templateUrl: './sms-balance.component.html',
  styleUrl: './sms-balance.component.scss',
})
export class SmsBalanceComponent implements OnInit {
  @Input({ required: true }) shop!: Doc<Shop>;

  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  smsBalanceStartDate = '';
  smsBalanceEndDate = '';
  /** The month before, the chosen one, and the one after. */
  smsBalanceMonthButton: string[] = [];
  /** None after a search. */
  activeSmsBalanceMonthButtonIndex?: number;
  /** The period's messages that are charged for. */
  smsBalanceData: SmsMessage[] = [];
  smsBalanceDataByDay: SmsBalanceDay[] = [];

  get smsBalanceAmount() {
    return this.smsBalanceData.length;
  }

  /**
   * The whole count is priced and rounded once, while each day's row rounds its own charge, so the
   * rows can add up to slightly more or less than this.
   */
  get smsBalanceChange() {
    return amountText(chargeFor(this.smsBalanceAmount));
  }

  private get shopTimezone() {
    return withZone(this.shop.data).timeZoneId;
  }

  /**
   * Worked out afresh on each use and on the shop's calendar, so it moves on at the shop's
   * midnight whatever zone the device is in.
   */
  private get today() {
    return dateIn({ timeZoneId: this.shopTimezone }, new Date());
  }

  ngOnInit() {
    void this.smsBalanceButtonClick();
  }

  smsBalanceButtonClick() {
    const month = this.today.slice(0, 7);
    // Done before the read, because showMonth fills the buttons only after a successful one;
    // without this a failed first read would leave no months to press.
    this.centreOn(month);
    // Ends at today instead of the month's last day, so the first view has no empty rows for days
    // to come.
    return this.showMonth(month, this.today);
  }

  /**
   * The position is an index into the three months: with 2026-03 in the middle, 0 reads 2026-02-01
   * to 2026-02-28, and 2026-02 then becomes the middle one.
   */
  setActiveButton(position: number) {
    const month = this.smsBalanceMonthButton[position];
    return this.showMonth(month, lastDayOf(month));
  }

  async pickDate(field: 'smsBalanceStartDate' | 'smsBalanceEndDate') {
    const latest = this.today;
    // A month picked by its button can end after today, which the picker does not offer, so it
    // opens on today instead.
    const { data } = await this.dialogs.open(this.held, datepickerModal, { shown: this[field] > latest ? latest : this[field], latest });
    if (data) this[field] = data;
  }

  async searchByDateRange() {
    if (!(await this.checkSmsBalanceDateRange())) return;
    // The highlight goes only once the new rows are there; after a failed read the old rows and
    // their month still belong together.
    if (await this.getSmsBalanceData(this.smsBalanceStartDate, this.smsBalanceEndDate)) this.activeSmsBalanceMonthButtonIndex = undefined;
  }

  openSmsBalanceToListModal(smsBalanceOneDayData: SmsBalanceDay) {
    return this.dialogs.open(this.held, dayListModal, { smsBalanceOneDayData });
  }

  private async checkSmsBalanceDateRange(): Promise<boolean> {
    const tell = (message: string) =>
      askOnce(this.held, 'range', () => this.messages.alert({ header: 'Notification', message, buttons: ['Confirm'] }));
    // On 2026-04-11 the earliest start accepted is 2026-01-01; the day before that is refused.
    if (this.smsBalanceStartDate < dateAfter(this.today, -MOST_DAYS_BACK)) {
      if (await tell(`You can check for a maximum of ${MOST_DAYS_BACK} days.`)) this.smsBalanceStartDate = this.today;
      return false;
    }
    // Equal dates pass, which gives a range of one day.
    if (this.smsBalanceStartDate <= this.smsBalanceEndDate) return true;
    await tell('The start date must be earlier than the end date.');
    return false;
  }

  private async showMonth(month: string, last: string) {
    [this.smsBalanceStartDate, this.smsBalanceEndDate] = [`${month}-01`, last];
    if (await this.getSmsBalanceData(`${month}-01`, last)) this.centreOn(month);
  }

  private centreOn(month: string) {
    this.smsBalanceMonthButton = [-1, 0, 1].map(step => monthAfter(month, step));
    this.activeSmsBalanceMonthButtonIndex = 1;
  }

  /** Whether the range could be read. The device's own copy would be a wrong bill. */
  private async getSmsBalanceData(first: string, last: string): Promise<boolean> {
    const shop = { timeZoneId: this.shopTimezone };
    try {
      const found = await this.held.latest('range read', this.db.list(messagesOf(this.shop.id, shop, first, last), { serverOnly: true }));
      // Filtered before the grouping, which counts whatever it is given; free messages would
      // otherwise show up in the daily charges.
      this.smsBalanceData = found.map(({ data }) => data).filter(isCharged);
      this.smsBalanceDataByDay = getSmsBalanceDataByDay(this.smsBalanceData, shop, first, last);
      return true;
    } catch (error) {
      tellFailure(this.messages, 'The SMS balance did not load.', error);
      return false;
    }
  }
}
