import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { Held } from '#platform';
import { dateAfter } from '#records';
import { estimatedExpense, type RecentVisits, type RecipientGroup, type Spending, VISIT_DAYS, type Visitor } from '#records/campaign';
import { askOnce, Dialogs, type Inputs, Messages, rich } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal } from '#ui/datepicker';
import { ChoiceFieldComponent } from '../choice-field.component';
import { periodIn, todayIn } from '../shop-time';
import { monthsBefore, tableOrderSpendOptions, visitorsIn, whoSpent } from './extraction';

type Source = 'tableOrder' | 'waitinglist';
type SpendButton = 'btnLess100' | 'btnMore100';

interface ChosenPeriod {
  start: string;
  /** Empty after it was refused. */
  end: string;
  /** The quick button that was pressed last. */
  months: number;
}

/** Picks a group of recipients by their recent orders or their visits to the waitlist. */
@Component({
  selector: 'app-extract-data',
  imports: [UiModule, ChoiceFieldComponent],
  templateUrl: './extract-data.page.html',
  styleUrl: './extract-data.page.scss',
})
export class ExtractDataPage implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<ExtractDataPage, keyof RecentVisits | 'message' | 'timeZone'>;
  declare readonly closesWith: RecipientGroup;
  extractOrderSubscriberData: Visitor[] = [];
  extractOrderRecordData: Spending[] = [];
  extractWaitingSubscriberData: Visitor[] = [];
  message = '';
  timeZone = '';

  selectedSegment: Source = 'tableOrder';
  periods!: Record<Source, ChosenPeriod>;
  tableOrderSpend = 'btnLess100';
  activeTableOrderSpendButton: SpendButton = 'btnLess100';
  totalRecipient = 0;
  estimatedSMSExpense = 0;
  private readonly held = new Held();

  constructor(
    private readonly dialogs: Dialogs,
    private readonly messages: Messages,
  ) {}

  get period() {
    return this.periods[this.selectedSegment];
  }

  get spendRange() {
    return tableOrderSpendOptions.find(({ value }) => value === this.tableOrderSpend)!;
  }

  ngOnInit() {
    this.periods = { tableOrder: this.lastMonths(1), waitinglist: this.lastMonths(1) };
    this.calculateRecipient();
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  segmentChanged(source: Source) {
    this.selectedSegment = source;
    this.calculateRecipient();
  }

  chooseMonths(months: number) {
    this.periods[this.selectedSegment] = this.lastMonths(months);
    this.calculateRecipient();
  }

  async pickDate(side: 'start' | 'end') {
    const latest = todayIn(this.timeZone);
    const { data } = await this.dialogs.open(this.held, datepickerModal, { shown: this.period[side] || latest, latest });
    if (!data) return;
    this.period[side] = data;
    await this.checkPeriodDateRange();
  }

  async pickSpend() {
    const options = tableOrderSpendOptions.map(({ label, value }) => ({ label, value, checked: value === this.tableOrderSpend }));
    const chosen = await askOnce(this.held, 'spend', () => this.messages.choose({ header: 'Price Range', options }));
    if (chosen) this.tableOrderSpendChange(chosen);
  }

  pressSpendButton(button: SpendButton) {
    this.activeTableOrderSpendButton = button;
    this.tableOrderSpendChange(button);
  }

  tableOrderSpendChange(value: string) {
    this.tableOrderSpend = value;
    this.calculateRecipient();
  }

  async confirm() {
    const contacts = this.chosenContacts();
    if (contacts.length) await this.dialogs.close(this, { contacts });
    else await this.tell('No Data', 'No data found.');
  }

  cancel() {
    return this.dialogs.close(this);
  }

  private lastMonths(months: number): ChosenPeriod {
    const end = todayIn(this.timeZone);
    return { start: monthsBefore(end, months), end, months };
  }

  private async checkPeriodDateRange() {
    const { period } = this;
    const earliest = dateAfter(todayIn(this.timeZone), -VISIT_DAYS);
    if (period.start < earliest) {
      await this.tell('Invalid Date Range', `You can only select a date within ${VISIT_DAYS} days.`);
      period.start = earliest;
    }
    if (period.end && period.end < period.start) {
      await this.tell('Invalid Date Range', 'The end date cannot be before the start date.');
      period.end = '';
    }
    if (period.end) this.calculateRecipient();
  }

  private calculateRecipient() {
    this.totalRecipient = this.chosenContacts().length;
    this.estimatedSMSExpense = Number(estimatedExpense(this.message, this.totalRecipient));
  }

  private chosenContacts(): string[] {
    const { start, end } = this.period;
    if (!end) return [];
    const period = periodIn(this.timeZone, start, end);
    if (this.selectedSegment === 'waitinglist') return visitorsIn(this.extractWaitingSubscriberData, period);
    return whoSpent(visitorsIn(this.extractOrderSubscriberData, period), this.extractOrderRecordData, period, this.spendRange);
  }

  private tell(header: string, text: string) {
    return askOnce(this.held, 'notice', () => this.messages.alert({ header, message: rich`<b>${text}</b>` }));
  }
}
