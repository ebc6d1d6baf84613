/*
 * Follows one shop and turns its changes into what the console shows. A shop from the subscription
 * goes through `takeShop`, which starts the TV list for a new shop, takes over the settings and
 * calls `viewDay` if the bounds of the day have moved. `viewDay` sets an alarm for the end of
 * today and lets `getWaitings` subscribe to the entries that fill the three lists. While `onDone`
 * saves, `forceFixOnSetting` holds shop changes back, and the latest shop is taken once the save
 * has succeeded.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held, keepWatching } from '#platform';
import { dateAfter, isEqual, type Shop, toDate } from '#records';
import type { TvDisplay } from '#records/screens';
import {
  callingPeriod,
  currentHours,
  dayWindow,
  entriesOf,
  isInLine,
  isWithin,
  runningDate,
  textsAtCall,
  waitSettings,
} from '#records/waitlist';
import { TvDisplays } from '#screens/tv';
import { askOnce, Dialogs, type Inputs, Messages, rich, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { WaitlistAlarm } from '../alarm';
import type { ControlTarget } from '../cnc/cnc.page';
import * as waitlistIcons from '../icons';
import { OUTSIDE_HOURS } from '../words';
import { SmsBalanceComponent } from './balance/sms-balance.component';
import { WaitlistDeveloperCardComponent } from './waitlist-developer-card.component';
import { followFailedTexts } from './lists/failed-texts';
import { PartyControl } from './lists/party-control';
import { PartyListComponent } from './lists/party-list.component';
import { type ListedEntry, listsOf } from './lists/rows';
import { QuickSettingsComponent } from './quick/quick-settings.component';
import { BannerDraft } from './screens/banner-draft';
import { WaitScreensComponent } from './screens/wait-screens.component';
import { saveSettings, type WizardChoices } from './wizard/save';
import { WizardComponent } from './wizard/wizard.component';

useIcons(waitlistIcons);

/**
 * How long the first shop may take before the staff are told. The subscription goes on after the
 * toast, so a late shop is still shown.
 */
const PATIENCE_MS = 10_000;

/** The staff's side of the waitlist: one business day's parties, and the settings. A page, or a modal of the order board. */
@Component({
  selector: 'app-setting',
  imports: [
    UiModule,
    WaitlistDeveloperCardComponent,
    PartyListComponent,
    QuickSettingsComponent,
    SmsBalanceComponent,
    WaitScreensComponent,
    WizardComponent,
  ],
  templateUrl: './setting.page.html',
  styleUrl: './setting.page.scss',
})
export class QueueSettingPage implements OnInit {
  declare readonly opensWith: Inputs<QueueSettingPage, 'isModal'>;

  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);
  private readonly alarm = inject(WaitlistAlarm);
  private readonly tvs = inject(TvDisplays);
  /**
   * Has to stand above `partyControl`, whose initializer uses it: fields are set in the order they
   * are written.
   */
  private readonly held = new Held(inject(DestroyRef));
  private readonly partyControl = new PartyControl(this.held);

  isModal = false;
  shop?: Doc<Shop>;
  settings = waitSettings();
  loading = true;
  /** The lists may be out of date. */
  unreachable = false;

  /** The wizard is shown in place of the console; with `isFirstStart`, its intro. */
  isFirst = false;
  isFirstStart = true;
  /** A change that the kiosk takes up only at its start was made in the wizard. */
  refreshRequired = false;
  /** This page is itself writing to the shop, which must not close the wizard. */
  forceFixOnSetting = false;

  /** The date on which the viewed business day begins: "2026-03-04". */
  startDate = '';
  isToday = true;
  tableShowType: 'wait' | 'cancel' | 'smsBalance' = 'wait';
  quickEditToggle = false;
  contactFormatting = false;
  waitingList: ListedEntry[] = [];
  tableInList: ListedEntry[] = [];
  cancelledList: ListedEntry[] = [];
  connectTvList: Doc<TvDisplay>[] = [];
  imgUploading = false;
  readonly bannerDraft = new BannerDraft();

  readonly cameFromBoard = this.gv.prevScreenUrl === '/orderrecords';

  /** A call needs a way to reach the party. */
  get canCall() {
    return this.isToday && (textsAtCall(this.settings) || this.connectTvList.some(tv => tv.data.display_mode === 'wait'));
  }

  ngOnInit() {
    this.initQueueSystem();
  }

  initQueueSystem() {
    this.held.after('patience', PATIENCE_MS, () => this.messages.toast('Request Timed Out. Please retry later.'));
    this.held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        // Undefined means that the shop is not known yet, so the patience timer keeps running. Any
        // other empty value means that there is none, and leads home.
        if (shop === undefined) return;
        this.held.release('patience');
        if (!shop) void this.nav.navigateRoot('/home');
        else if (!this.forceFixOnSetting) this.takeShop(shop);
      }),
    );
  }

  prevDay() {
    this.viewDay(dateAfter(this.startDate, -1));
  }

  nextDay() {
    if (!this.isToday) this.viewDay(dateAfter(this.startDate, 1));
  }

  getWaitings() {
    if (!this.shop) return;
    const day = dayWindow(this.shop.data, this.startDate);
    // For today the query covers the calling period, which can reach back before the day began, so
    // that parties still in line from before the reset are loaded as well.
    const query = entriesOf(this.shop.id, this.isToday ? callingPeriod(this.shop.data, new Date()) : day);
    // Empties the lists first, otherwise the rows of the day viewed before would stand under the
    // new date until the entries arrive.
    Object.assign(this, listsOf([]));
    this.held.open('entries', () =>
      keepWatching(this.db, query, {
        next: ({ docs }) => {
          // Narrows the wider period of today down again: an earlier party stays if it is still in
          // line, while a seated or cancelled one must belong to the viewed day.
          const listed = docs.filter(({ data }) => isInLine(data) || isWithin(day, toDate(data.createdate)));
          // The present rows go along so that a party without changes can keep its row object.
          Object.assign(this, listsOf(listed, [...this.waitingList, ...this.tableInList, ...this.cancelledList]));
          this.loading = false;
        },
        live: isLive => {
          // A lost connection is shown after two seconds, a regained one without that delay.
          this.held.after('connection', isLive ? 0 : 2000, () => (this.unreachable = !isLive));
        },
        failed: () => (this.loading = false),
      }),
    );
  }

  getTvList(shopkey: string) {
    this.held.open('tvs', () => this.tvs.follow(shopkey, tvs => (this.connectTvList = tvs)));
  }

  confirm_cancel_modal(position: number, target: ControlTarget) {
    return this.partyControl.controlParty(this.waitingList[position], target, this.settings, this.connectTvList);
  }

  async moveCustomerWaitlist() {
    const message = rich`You will need to enter the password to exit the customer waitlist.<br />(Passcode for management)`;
    if (!(await askOnce(this.held, 'kiosk', () => this.messages.confirm({ header: 'Enter Customer Waitlist', message, ok: 'Confirm' }))))
      return;
    if (this.isModal) await this.closeModal();
    await this.nav.navigateRoot('/queue');
  }

  async settingStart() {
    const message = rich`Do you want to reset the settings?<br /> New setting will be applied the next queue`;
    const ask = () => this.messages.confirm({ header: 'Re-setting', message, cancel: 'No', ok: 'Yes' });
    // With `isFirstStart` false this counts as a setup in progress, which `takeShop` leaves open
    // when the shop changes.
    if (await askOnce(this.held, 're-setting', ask)) [this.isFirst, this.isFirstStart] = [true, false];
  }

  async onDone(choices: WizardChoices) {
    // A second press during a save ends here, as the flag is still set.
    if (!this.shop || this.forceFixOnSetting) return;
    this.forceFixOnSetting = true;
    const saved = await saveSettings(this.db, this.messages, this.shop.id, choices, this.bannerDraft);
    this.forceFixOnSetting = false;
    // After a failed save the wizard stays open, and the draft and the choices can be tried again.
    if (!saved) return;
    // Emissions during the save were passed over, so the shop is caught up with here. It comes
    // before `isFirst` is cleared, because `takeShop` itself leaves a setup in progress open.
    if (this.gv.shoptemp) this.takeShop(this.gv.shoptemp);
    this.isFirst = false;
  }

  goHome() {
    void this.nav.navigateRoot('/home');
  }

  closeModal() {
    return this.dialogs.close(this);
  }

  private takeShop(shop: Doc<Shop>) {
    const before = this.shop;
    // The TVs and the failed texts depend on the shop's id alone, so they are started for another
    // shop and not for each change. The same shop with equal data ends here.
    if (shop.id !== before?.id) {
      this.getTvList(shop.id);
      followFailedTexts(this.held, this.db, this.messages, shop.id);
    } else if (isEqual(shop.data, before.data)) return;
    // Set before `viewDay` below, which reads the shop from this field, as does `getWaitings`.
    this.shop = shop;
    const { waitconfig } = shop.data;
    // Whoever is in the middle of the setup stays there, whatever another device changes.
    const isInSetup = shop.id === before?.id && this.isFirst && !this.isFirstStart;
    // Without a stored config both become true and the intro is shown; with one, both become false
    // and the console appears.
    if (!isInSetup) this.isFirst = this.isFirstStart = !waitconfig;
    if (waitconfig) this.settings = waitSettings(waitconfig);

    // What decides where a business day begins. A change to anything else, such as a banner, must
    // not throw someone who is looking at an earlier day back to today.
    const dayBasis = (of?: Doc<Shop>) => [of?.id, of?.data.resettime, of?.data.timeZoneId];
    if (!isEqual(dayBasis(shop), dayBasis(before))) this.viewDay(runningDate(shop.data, new Date()));
    // Told with the first shop that arrives, not again at later changes.
    if (waitconfig && !before) this.tellIfClosed(shop.data);
  }

  private tellIfClosed(shop: Shop) {
    const now = new Date();
    const hours = currentHours(shop, now);
    if (!hours || !isWithin(hours, now)) this.messages.toast(OUTSIDE_HOURS);
  }

  /** A page that shows today goes on to the next day the moment it begins: new parties would not be seen otherwise. */
  private viewDay(date: string) {
    const shop = this.shop?.data ?? {};
    const today = runningDate(shop, new Date());
    this.startDate = date;
    this.isToday = date === today;
    // The alarm is for the end of today, also while an earlier day is viewed. A page on today's
    // 2026-03-04 then moves on to 2026-03-05; one on 2026-03-03 stays there, but passes through
    // here again and so sets the alarm for the following day.
    this.held.open('day', () =>
      this.alarm.at(dayWindow(shop, today).end, () => this.viewDay(this.isToday ? runningDate(shop, new Date()) : this.startDate)),
    );
    this.getWaitings();
  }
}
