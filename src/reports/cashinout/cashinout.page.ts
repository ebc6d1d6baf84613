/*
 * Lists one day's cash entries and lets them be edited, removed or swapped between in and out. A
 * modal works on its opener's `CashDay`, while a page reads the running one itself. Changes go
 * into that day first and then to the database, so whoever shares the day sees them at once.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService } from '#app';
import { Database, type Doc, Held } from '#platform';
import { type CashInOut, cashinoutPath, docIn, roundToCent } from '#records';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import type { CashDay } from '../cash/cash-day';
import { dayCashOf } from '../cash/day-cash';
import { askForCashEntry } from '../cash/entry-question';
import '../cash/icons';
import { runningCashDay } from '../cash/opening';
import { DollarsPipe } from '../saleresult/screen/dollars.pipe';

type Entry = Doc<CashInOut>;

/** What was put into the drawer and taken out of it on one day, to look at and to correct. */
@Component({
  selector: 'app-cashinout',
  imports: [UiModule, DollarsPipe, IonItemOption, IonItemOptions, IonItemSliding],
  templateUrl: './cashinout.page.html',
  styleUrl: './cashinout.page.scss',
})
export class CashinoutPage implements OnInit {
  /**
   * `declare` leaves no field behind at run time: this is for the types alone.
   */
  declare readonly opensWith: Inputs<CashinoutPage, 'day'>;

  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly navCtrl = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  /** As a page, unset until the user's shop has been read. */
  day?: CashDay;
  hasFailed = false;

  /**
   * Before the day is there, an empty list gives sums of zero. The starting cash is not part of
   * `total`.
   */
  get cash() {
    const cash = this.day?.cash ?? dayCashOf([]);
    return { ...cash, total: roundToCent(cash.totalCashin - cash.totalCashout) };
  }

  ngOnInit() {
    void this.load();
  }

  /** Without a connection a modal shows the entries of its opener. */
  async load() {
    this.hasFailed = false;
    try {
      const day = this.day ?? (await this.held.latest('day', runningCashDay(this)));
      if (!day) return void this.navCtrl.navigateRoot('/home');
      await day.readEntries(this.db);
      // Set after the entries are read, as an unread day would look like one without entries.
      this.day = day;
    } catch (error) {
      console.warn('The cash entries did not load.', error);
      // A modal has its day already and goes on with it; a page has nothing to show.
      this.hasFailed = !this.day;
    }
  }

  async removeDetail(entry: Entry) {
    if (this.mayChange(entry)) await this.change(entry, null);
  }

  async convertPlusMinus(entry: Entry) {
    // An entry with 20 in and nothing out becomes null in and 20 out.
    if (this.mayChange(entry)) await this.change(entry, { cashin: entry.data.cashout || null, cashout: entry.data.cashin || null });
  }

  async editCashinout(entry: Entry) {
    if (!this.mayChange(entry)) return;
    const answer = await askOnce(this.held, 'entry', () => askForCashEntry(this.messages, entry.data));
    // Emptying all three fields passes the form's check but changes nothing here.
    if (answer?.values.cashin || answer?.values.cashout) await this.change(entry, answer.values);
  }

  async openDetail({ data }: Entry) {
    const { cashin, cashout, reason, cashier } = data;
    const subHeader = [this.amount(cashin) && `+ $${cashin}`, this.amount(cashout) && `- $${cashout}`].filter(Boolean).join(' / ');
    const message = [reason, cashier?.name && `By ${cashier.name}`].filter(Boolean).join('\n');
    await askOnce(this.held, 'entry', () => this.messages.alert({ header: this.timeOf(data), subHeader, message, buttons: ['Done'] }));
  }

  close() {
    return this.dialogs.leave(this, '/saleresult');
  }

  amount(stored: CashInOut['cashin']) {
    // Amounts may be stored as text, such as '20'. What is empty, missing or no number gives 0,
    // which `openDetail` then leaves out.
    return Number(stored) || 0;
  }

  timeOf({ createdDate }: CashInOut) {
    return dateText(createdDate, 'hh:mm a');
  }

  private mayChange({ data }: Entry) {
    // Such a row is worked out from a payment and carries that payment's id, so there is no cash
    // entry behind it to write to.
    if (data.unbilled) this.messages.toast('Please complete its bill.');
    return !data.unbilled;
  }

  /** Shows at once, and is taken back when the write fails. Null removes the entry. */
  private async change({ id, data }: Entry, changes: Pick<CashInOut, 'cashin' | 'cashout' | 'reason'> | null) {
    const { day, db, messages } = this;
    if (!day) return;
    const path = docIn(cashinoutPath(day.shop.shopval), id);
    day.takeEntry(id, changes ? { ...data, ...changes } : undefined);
    try {
      tellIfQueued(messages, await (changes ? db.update(path, changes) : db.delete(path)));
    } catch (error) {
      // The old data goes back first, in case the reading below fails too. When that succeeds, an
      // entry that another till has deleted disappears.
      day.takeEntry(id, data);
      tellFailure(messages, 'The entry was not changed.', error);
      await this.load();
    }
  }
}
