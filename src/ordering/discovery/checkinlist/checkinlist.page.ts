import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { calendar, mail } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held, Shell, Timestamp } from '#platform';
import { type Condition, dateAfter } from '#records';
import { Dialogs, Messages, useIcons } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { dial, writeMail } from '#ui/dial';
import { type CheckinRecord, checkinsPath, guestOf } from '../qraccess/checkin';

useIcons({ calendar, mail });

const lastDays = () => [0, 1, 2, 3, 4].map(back => dateAfter(isoDate(new Date()), -back));

const midnightOf = (date: string) => Timestamp.fromDate(new Date(`${date}T00:00`));

/** Who checked in on one day. Administrators see every shop's guests. */
@Component({
  selector: 'app-checkinlist',
  imports: [UiModule, IonMenuButton],
  templateUrl: './checkinlist.page.html',
  styleUrl: './checkinlist.page.scss',
})
export class CheckinlistPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly runningDay = inject(RunningDay);
  private readonly held = new Held(inject(DestroyRef));

  /** Today and the four days before it, as "2026-03-04". */
  datelist = lastDays();
  /** Past the last of them stands "Others". */
  selecteddateindex = 0;
  date = this.datelist[0];
  pickedDate?: string;
  /** Newest first. */
  checkindata: CheckinRecord[] = [];
  loading = true;
  problem?: 'noShop' | 'failed';

  get showotherdates() {
    return this.selecteddateindex === this.datelist.length;
  }

  /** A counter may leave the page open overnight: the day buttons and the chosen list then move on. */
  ngOnInit() {
    const beginDay = () => {
      this.datelist = lastDays();
      void this.dateChanged(this.selecteddateindex);
    };
    this.held.open('today', () => this.runningDay.follow(0, beginDay));
  }

  async getcheckindata(date = this.date) {
    this.date = date;
    this.loading = true;
    this.problem = undefined;
    try {
      const records = await this.held.latest('day', this.readDay(date));
      this.checkindata = records ?? [];
      if (!records) this.problem = 'noShop';
    } catch (error) {
      console.warn('The check-ins were not read.', error);
      this.problem = 'failed';
    }
    this.loading = false;
  }

  async dateChanged(index: number) {
    this.selecteddateindex = index;
    const date = this.datelist.at(index) ?? this.pickedDate;
    if (date) await this.getcheckindata(date);
  }

  async pickDate() {
    const { data } = await this.dialogs.open(this.held, datepickerModal, { shown: this.date, latest: isoDate(new Date()), wheels: true });
    if (data) await this.dateSelected(data);
  }

  dateSelected(date: string) {
    this.pickedDate = date;
    return this.getcheckindata(date);
  }

  call(contact: string) {
    dial({ shell: this.shell, messages: this.messages }, contact);
  }

  mailto(email: string) {
    writeMail(this.shell, email);
  }

  presentToast(message: string, duration = 2500) {
    this.messages.toast(message, { duration });
  }

  /** Nothing for somebody who has no shop. */
  private async readDay(date: string) {
    await this.authdata.knownUser();
    const { admin, shopkey } = this.gv.user ?? {};
    if (!admin && !shopkey) return undefined;
    const ofShop: Condition<CheckinRecord>[] = admin || !shopkey ? [] : [['shopkey', '==', shopkey]];
    const found = await this.db.list({
      collection: checkinsPath,
      where: [...ofShop, ['checkin', '>', midnightOf(date)], ['checkin', '<', midnightOf(dateAfter(date, 1))]],
      orderBy: ['checkin'],
    });
    return found.map(({ data }) => ({ ...data, customer: data.customer.map(guestOf) })).reverse();
  }
}
