/*
 * Reads a shop's confirmed campaigns for a range of days and adds up their messages and expense.
 * Opening the page settles the shop and its time zone first, as each later reading depends on
 * both. The month buttons and the search by dates then share one reading method, which reports
 * success or failure. The buttons follow only a successful reading, so after a failure they still
 * match the list and totals on screen.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { lastDayOf, monthAfter, periodIn, sumOf, withZone } from '#records';
import { campaignsPath, type SmsCampaign } from '#records/campaign';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal } from '#ui/datepicker';
import { ChoiceFieldComponent } from '../choice-field.component';
import { todayIn } from '../shop-time';

/** The campaigns that were sent in a month or between two dates, and what they cost. */
@Component({
  selector: 'app-credit-history',
  imports: [UiModule, ChoiceFieldComponent],
  templateUrl: './credit-history.page.html',
  styleUrl: './credit-history.page.scss',
})
export class CreditHistoryPage implements OnInit {
  declare readonly opensWith: Inputs<CreditHistoryPage, 'timeZone'>;
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  /**
   * The opener may set this; when it is empty, `ngOnInit` takes the shop's own zone.
   */
  timeZone = '';
  /** "2026-03": the month before, the chosen one, and the one after. */
  smsMarketingMonthButton: string[] = [];
  /** None after a search by dates. */
  activeSmsMarketingMonthButtonIndex?: number;
  /**
   * Days written like "2026-03-01", so that they can be compared and sorted as text.
   */
  smsMarketingStartDate = '';
  smsMarketingEndDate = '';
  searchedSmsList: (SmsCampaign & { id: string; quantity: number })[] = [];
  totalQuantity = 0;
  totalAmount = 0;
  private shopkey = '';

  async ngOnInit() {
    const shop = await this.held.latest('shop', this.authdata.knownShop());
    // Without a shop there is nothing to read, so the page leaves at once.
    if (!shop) return this.dismissModal();
    this.shopkey = shop.id;
    this.timeZone ||= withZone(shop.data).timeZoneId!;
    // The month is the current one at the shop, not on the device: "2026-03-14" is cut to
    // "2026-03".
    const month = todayIn(this.timeZone).slice(0, 7);
    // Done before the reading, so that the month buttons are there even if it fails.
    this.centreOn(month);
    await this.showMonth(month);
  }

  setActiveMonthButton(position: number) {
    return this.showMonth(this.smsMarketingMonthButton[position]);
  }

  async pickDate(field: 'smsMarketingStartDate' | 'smsMarketingEndDate') {
    const today = todayIn(this.timeZone);
    // The later of this month's end and the date already in the field. On 14 March 2026 an empty
    // field gives "2026-03-31", as empty text sorts first, while a field holding "2026-04-30"
    // keeps that day within the limit.
    const latest = [lastDayOf(today.slice(0, 7)), this[field]].sort()[1];
    const { data } = await this.dialogs.open(this.held, datepickerModal, { shown: this[field], today, latest });
    // Closing the picker without a date leaves the field as it was. A new date is not searched
    // until `searchDateRange` runs.
    if (data) this[field] = data;
  }

  async searchDateRange() {
    // A free range belongs to no month, so the highlight goes, but only once its campaigns have
    // been read.
    if (await this.getSmsDataFromDb(this.smsMarketingStartDate, this.smsMarketingEndDate))
      this.activeSmsMarketingMonthButtonIndex = undefined;
  }

  dismissModal() {
    return this.dialogs.leave(this, '/sms');
  }

  private async showMonth(month: string) {
    // "2026-03" becomes "2026-03-01" and "2026-03-31". The fields keep these days even if the
    // reading fails.
    [this.smsMarketingStartDate, this.smsMarketingEndDate] = [`${month}-01`, lastDayOf(month)];
    if (await this.getSmsDataFromDb(this.smsMarketingStartDate, this.smsMarketingEndDate)) this.centreOn(month);
  }

  private centreOn(month: string) {
    // "2026-01" gives "2025-12", "2026-01" and "2026-02", so the chosen month is the middle
    // button, at index 1.
    this.smsMarketingMonthButton = [-1, 0, 1].map(step => monthAfter(month, step));
    this.activeSmsMarketingMonthButtonIndex = 1;
  }

  /** Whether the range could be read. The device's own copy would be a wrong bill. */
  private async getSmsDataFromDb(first: string, last: string): Promise<boolean> {
    if (!this.shopkey) return false;
    // Turns the shop's calendar days into two moments. The query includes `from` and excludes
    // `before`, so adjoining ranges do not count a campaign twice.
    const { from, before } = periodIn({ timeZoneId: this.timeZone }, first, last);
    const reading = this.db.list(
      {
        collection: campaignsPath(this.shopkey),
        where: [
          ['state', '==', 'confirmed'],
          ['lastModifiedDate', '>=', from],
          ['lastModifiedDate', '<', before],
        ],
        orderBy: ['lastModifiedDate'],
      },
      { serverOnly: true },
    );
    try {
      // The quantity leaves out skipped recipients: 120 recipients with 5 skipped count as 115,
      // and a missing number counts as zero. The list is replaced only after the reading has
      // succeeded.
      this.searchedSmsList = (await this.held.latest('search', reading)).map(({ id, data }) => ({
        ...data,
        id,
        quantity: (data.totalRecipient ?? 0) - (data.skipped ?? 0),
      }));
    } catch (error) {
      tellFailure(this.messages, 'The credit history did not load.', error);
      return false;
    }
    this.totalQuantity = sumOf(this.searchedSmsList, ({ quantity }) => quantity);
    // Each expense is made a number first, so that the sum adds amounts and does not join text.
    this.totalAmount = sumOf(this.searchedSmsList, ({ estimatedSMSExpense }) => Number(estimatedSMSExpense));
    return true;
  }
}
