/*
 * Works out which contacts match a period and, for table orders, an amount spent, using only the
 * lists its opener hands in. Both sources keep their own dates, and `periodFields` tells the
 * shared methods which fields to read and write. Choosing a source, a number of months or a spend
 * range recounts the recipients and the estimated expense through `chosenContacts`. Confirming
 * runs the same selection again and closes the dialog with the numbers found.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { Held } from '#platform';
import { dateAfter, periodIn } from '#records';
import { estimatedExpense, type RecentVisits, type RecipientGroup, type Spending, VISIT_DAYS, type Visitor } from '#records/campaign';
import { askOnce, Dialogs, type Inputs, Messages, rich } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal } from '#ui/datepicker';
import { ChoiceFieldComponent } from '../choice-field.component';
import { todayIn } from '../shop-time';
import { monthsBefore, tableOrderSpendOptions, visitorsIn, whoSpent } from './extraction';

/**
 * These values are also the keys of `periodFields`; a new source needs an entry there.
 */
type Source = 'tableOrder' | 'waitinglist';
type SpendButton = 'btnLess100' | 'btnMore100';
/**
 * Each value must begin with its number of months, which `setLastMonths` parses out.
 */
type DateButton = '1month' | '2months' | '3months';

/** Each source has a period of its own, in these fields. */
const periodFields = {
  tableOrder: { start: 'tableOrderStartDate', end: 'tableOrderEndDate', button: 'activeTableOrderDateButton' },
  waitinglist: { start: 'waitinglistStartDate', end: 'waitinglistEndDate', button: 'activeWaitinglistDateButton' },
} as const;

/** Picks a group of recipients by their recent orders or their visits to the waitlist. */
@Component({
  selector: 'app-extract-data',
  imports: [UiModule, ChoiceFieldComponent],
  templateUrl: './extract-data.page.html',
  styleUrl: './extract-data.page.scss',
})
export class ExtractDataPage implements OnInit {
  declare readonly opensWith: Inputs<ExtractDataPage, keyof RecentVisits | 'message' | 'timeZone'>;
  declare readonly closesWith: RecipientGroup;
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));
  /**
   * The opener supplies these three lists. Orders need both a visitor list and a spending list,
   * while the waitlist needs visitors alone.
   */
  extractOrderSubscriberData: Visitor[] = [];
  extractOrderRecordData: Spending[] = [];
  extractWaitingSubscriberData: Visitor[] = [];
  message = '';
  timeZone = '';

  selectedSegment: Source = 'tableOrder';
  /** "2026-03-04". An end is empty after it was refused. */
  tableOrderStartDate = '';
  tableOrderEndDate = '';
  waitinglistStartDate = '';
  waitinglistEndDate = '';
  activeTableOrderDateButton?: DateButton;
  activeWaitinglistDateButton?: DateButton;
  /**
   * Must be the `value` of one of `tableOrderSpendOptions`, because `spendRange` relies on finding
   * it.
   */
  tableOrderSpend = 'btnLess100';
  activeTableOrderSpendButton: SpendButton = 'btnLess100';
  totalRecipient = 0;
  estimatedSMSExpense = 0;
  protected readonly dateButtons = [
    { value: '1month', label: '1 month' },
    { value: '2months', label: '2 months' },
    { value: '3months', label: '3 months' },
  ] as const;

  /** That of the source which is shown. */
  get period() {
    // Looks up the field names of the shown source, then reads the fields. For 'waitinglist',
    // `start` comes from `waitinglistStartDate`.
    const { start, end, button } = periodFields[this.selectedSegment];
    return { start: this[start], end: this[end], button: this[button] };
  }

  get spendRange() {
    return tableOrderSpendOptions.find(({ value }) => value === this.tableOrderSpend)!;
  }

  ngOnInit() {
    // The waitlist gets its month here because `chooseMonths` fills only the shown source, which
    // is table orders at first. Without this line the waitlist would open with empty dates and no
    // recipients.
    this.setLastMonths('waitinglist', '1month');
    this.chooseMonths('1month');
  }

  segmentChanged(source: Source) {
    this.selectedSegment = source;
    // The other source has its own dates and possibly other contacts, so the count cannot be
    // carried over.
    this.calculateRecipient();
  }

  chooseMonths(button: DateButton) {
    this.setLastMonths(this.selectedSegment, button);
    this.calculateRecipient();
  }

  async pickDate(side: 'start' | 'end') {
    const latest = todayIn(this.timeZone);
    // No day after today at the shop can be picked. An end that was refused is empty, and the
    // calendar then opens on today.
    const { data } = await this.dialogs.open(this.held, datepickerModal, { shown: this.period[side] || latest, latest });
    if (!data) return;
    this[periodFields[this.selectedSegment][side]] = data;
    // The date is stored before it is checked, since the check reads both ends from the fields and
    // corrects them there.
    await this.checkPeriodDateRange();
  }

  async pickSpend() {
    const options = tableOrderSpendOptions.map(({ label, value }) => ({ label, value, checked: value === this.tableOrderSpend }));
    const chosen = await askOnce(this.held, 'spend', () => this.messages.choose({ header: 'Price Range', options }));
    // Leaving the list without a choice keeps the present range and count.
    if (chosen) this.tableOrderSpendChange(chosen);
  }

  lessThan100Btn() {
    this.activeTableOrderSpendButton = 'btnLess100';
    this.tableOrderSpendChange('btnLess100');
  }

  moreThan100Btn() {
    this.activeTableOrderSpendButton = 'btnMore100';
    // Both bounds belong to a range, so a contact who spent exactly $100 is found by this button
    // and by the one for less than $100.
    this.tableOrderSpendChange('btnMore100');
  }

  tableOrderSpendChange(value: string) {
    this.tableOrderSpend = value;
    this.calculateRecipient();
  }

  async confirm() {
    // Selected anew, because only the number of recipients is stored, not their contacts.
    const confirmedRecipient = { contacts: this.chosenContacts() };
    // An empty group is not handed back: the dialog stays open and shows a notice.
    if (confirmedRecipient.contacts.length) await this.dialogs.close(this, confirmedRecipient);
    else await this.tell('No Data', 'No data found.');
  }

  cancel() {
    // Closes without a group, which tells the opener that nobody was chosen.
    return this.dialogs.close(this);
  }

  private setLastMonths(source: Source, pressed: DateButton) {
    const { start, end, button } = periodFields[source];
    this[end] = todayIn(this.timeZone);
    // Counts back from the end just set, so the end must come first. `parseInt` reads the 1 in
    // '1month', and from "2026-03-31" the start becomes "2026-02-28", as February has no 31st.
    this[start] = monthsBefore(this[end], parseInt(pressed));
    this[button] = pressed;
  }

  private async checkPeriodDateRange() {
    const { start, end } = periodFields[this.selectedSegment];
    // The dates are text of the form year, month, day, so the comparisons below follow the
    // calendar.
    const earliest = dateAfter(todayIn(this.timeZone), -VISIT_DAYS);
    // The start is corrected before the end is looked at, so that the end is measured against the
    // start that will really be used.
    if (this[start] < earliest) {
      await this.tell('Invalid Date Range', `You can only select a date within ${VISIT_DAYS} days.`);
      this[start] = earliest;
    }
    if (this[end] && this[end] < this[start]) {
      await this.tell('Invalid Date Range', 'The end date cannot be before the start date.');
      // An empty end makes `chosenContacts` return nobody until another date is picked.
      this[end] = '';
    }
    if (this[end]) this.calculateRecipient();
  }

  private calculateRecipient() {
    this.totalRecipient = this.chosenContacts().length;
    this.estimatedSMSExpense = Number(estimatedExpense(this.message, this.totalRecipient));
  }

  private chosenContacts(): string[] {
    const { start, end } = this.period;
    // An open period selects nobody, and `periodIn` is not called with an empty day.
    if (!end) return [];
    const period = periodIn({ timeZoneId: this.timeZone }, start, end);
    if (this.selectedSegment === 'waitinglist') return visitorsIn(this.extractWaitingSubscriberData, period);
    // The last visit must lie in the period first; only then are the orders of that period added
    // up. Someone with no orders in it counts as having spent $0, and so belongs to the range from
    // 0 to 100.
    return whoSpent(visitorsIn(this.extractOrderSubscriberData, period), this.extractOrderRecordData, period, this.spendRange);
  }

  private tell(header: string, text: string) {
    // All notices of this dialog share the key 'notice'.
    return askOnce(this.held, 'notice', () => this.messages.alert({ header, message: rich`<b>${text}</b>` }));
  }
}
