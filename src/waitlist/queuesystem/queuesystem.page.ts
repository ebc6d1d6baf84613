/*
 * Runs the kiosk from start-up to a finished registration. Opening the guest screen yields a shop
 * key, which starts live watches on the shop and its line as well as a start-up that locks the
 * screen and reads the settings. Live data goes through take and changes the figures alone,
 * whereas settings and preferences wait for the next start-up. The guest's answers gather in form,
 * which moves step by step to the confirmation and is replaced after the registration's dialog has
 * closed. Subscriptions and the next start-up hang on held, which is released when the page goes.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { GuestScreen } from '#app/guest-screen';
import { Database, Held, keepWatchingDoc, Shell } from '#platform';
import { linePath, type PlaceInLine, type Shop, shopPath } from '#records';
import {
  callingPeriod,
  currentHours,
  isInLine,
  isWithin,
  kioskEstimate,
  nowServing,
  openingWindow,
  registeredIn,
  runningDate,
  runningDay,
  waitSettings,
} from '#records/waitlist';
import { askOnce, Messages, reloadApp, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { askPasscode } from '#ui/passcode';
import { WaitlistAlarm } from '../alarm';
import * as waitlistIcons from '../icons';
import { ClosedNoticeComponent } from '../registration/closed-notice.component';
import { LineFiguresComponent } from '../registration/line-figures.component';
import { KINDS, PartyCountersComponent } from '../registration/party-counters.component';
import { PhonePadComponent } from '../registration/phone-pad.component';
import { type Desk, Reception } from '../registration/reception';
import { Registration } from '../registration/registration';
import { hoursLine, OUTSIDE_HOURS } from '../words';

useIcons(waitlistIcons);

/**
 * The last step in spite of its number: the order comes from steps, not from comparing values.
 */
const CONFIRMATION = 0;

/** The kiosk at the door: a staff device, locked to this screen, on which guests take a waiting number. */
@Component({
  selector: 'app-queuesystem',
  imports: [UiModule, ClosedNoticeComponent, LineFiguresComponent, PartyCountersComponent, PhonePadComponent],
  templateUrl: './queuesystem.page.html',
  styleUrl: './queuesystem.page.scss',
})
export class QueuesystemPage implements Desk, OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly screen = inject(GuestScreen);
  private readonly reception = inject(Reception);
  private readonly alarm = inject(WaitlistAlarm);

  form = new Registration();
  /** Live. */
  shop?: Shop;
  /** As at the last start-up, so that the questions do not change under a guest's finger. */
  settings = waitSettings();
  preferences: { name: string; on: boolean }[] = [];
  teams = 0;
  /** Minutes. */
  estimate?: number;
  lastServing = '00';
  openingHourStr = '';

  readonly held = new Held();
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500, position: 'middle', cssClass: 'middleToast' } });
  private shopkey = '';
  private parties: PlaceInLine[] = [];

  get steps() {
    return this.preferences.length ? [1, 2, 3, CONFIRMATION] : [1, 2, CONFIRMATION];
  }

  /** A shop that drops its preferences at a start-up may leave a guest on their step. */
  get position() {
    // With step 3 gone, steps is [1, 2, 0] and a guest still on 3 counts as being at position 2.
    // Going on then leads to the confirmation, going back to step 2.
    return this.steps.includes(this.form.step) ? this.steps.indexOf(this.form.step) : this.steps.length - 1;
  }

  get chosenPreferences() {
    return this.preferences.filter(({ on }) => on).map(({ name }) => name);
  }

  /** "2 adults", "1 child" */
  get people() {
    // Kinds with a count of 0 are left out, so a party of two adults gives a single entry.
    return KINDS.flatMap(({ counted, one, many }) => {
      const count = this.form[counted];
      return count ? [`${count} ${(count === 1 ? one : many).toLowerCase()}`] : [];
    });
  }

  ngOnInit() {
    this.gv.disabledSwipeMenu = true;
    this.reception.timeoutCounterFunc(this);
    this.held.open('screen', () => this.screen.open(shopkey => this.open(shopkey)));
  }

  ngOnDestroy() {
    this.gv.disabledSwipeMenu = false;
    this.held.releaseAll();
  }

  /**
   * A complaint keeps the guest on the step and shows as a toast.
   */
  onNext() {
    const complaint = this.form.complaint(this.form.validePhoneNumber());
    if (complaint) return void this.messages.toast(complaint);
    // Copied into the form on leaving the step, because a later start-up replaces preferences and
    // with them the ticks.
    if (this.form.step === 3) this.form.preferenceList = this.chosenPreferences;
    this.form.step = this.steps[this.position + 1] ?? CONFIRMATION;
  }

  onBack() {
    // Needs a step before the current one; at the first, the index would be -1.
    this.form.step = this.steps[this.position - 1];
  }

  /**
   * Without a registration the form stays as it is, so the guest can try again with the same
   * answers. Otherwise it is cleared after the dialog has closed, not while it is still showing.
   */
  async addQueue() {
    const registered = await this.reception.register(this, { shopkey: this.shopkey });
    if (!registered) return;
    await this.reception.showDone(this.held, registered, this.lastServing);
    this.allInfoClear();
  }

  restart() {
    return this.reception.offerRestart(this);
  }

  allInfoClear() {
    // The region outlives the guest; everything else starts from the defaults.
    this.form = new Registration(this.form.ITU_T);
    for (const preference of this.preferences) preference.on = false;
  }

  /**
   * Without an answer the kiosk simply stays. Reload is listed as free, unlike the two choices
   * that leave the screen.
   */
  async staffOnly() {
    const way = await askOnce(this.held, 'password', () =>
      askPasscode(this.messages, {
        header: 'Enter Password',
        message: this.screen.hint,
        buttons: ['Reload', 'Manage Waiting', 'Exit'],
        free: ['Reload'],
        verify: this.screen.verify,
        wrong: false,
      }),
    );
    if (way === 'Reload') await reloadApp();
    else if (way) await this.screen.leave(way === 'Exit' ? '/home' : '/queuesetting');
  }

  private open(shopkey: string) {
    // Has to come first: the start-up below reads the key from this field.
    this.shopkey = shopkey;
    this.held.open('shop', () => this.authdata.shop$.subscribe(shop => this.take({ shop: shop?.data })));
    this.held.open('line', () =>
      keepWatchingDoc(this.db, linePath(shopkey), { next: line => this.take({ parties: line?.parties ?? [] }) }),
    );
    // Acts on false alone, that is when the app comes back to the front.
    this.held.open('resume', () => this.shell.app.paused$.subscribe(paused => paused || void this.startUp()));
    void this.startUp();
  }

  /** Runs again at every resume, opening time and new business day, and leaves alone what a guest has entered. */
  private async startUp() {
    // Before the first await, so that the kiosk is locked even while the shop is still being read.
    this.screen.lock('kiosk', this.shopkey);
    // When the read fails, the shop that authdata knows takes its place, and the kiosk can start
    // without it.
    const reading = this.db.current(shopPath(this.shopkey)).catch(async () => (await this.authdata.knownShop())?.data);
    const shop = await this.held.latest('start-up', reading);
    if (!shop?.waitconfig) {
      const address = await this.reception.tellNoSettings(this);
      return address && this.screen.leave(address);
    }

    const now = new Date();
    const hours = currentHours(shop, now);
    this.openingHourStr = hoursLine(hours);
    this.settings = waitSettings(shop.waitconfig);
    this.preferences = this.settings.preferenceList.map(name => ({ name, on: false }));
    this.take({ shop });

    // After midnight the running hours may be yesterday's, while today's are still to come.
    const opens = openingWindow(shop, runningDate(shop, now))?.start;
    // With hours from 17:00 to 02:00 and a reset at 04:00: at 00:30 the opening lies in the past,
    // so the day's end at 04:00 is next; at 04:00 it is 17:00. The comparison is strict, or the
    // start-up at 17:00 would set itself for the same moment again.
    const next = opens && opens > now ? opens : runningDay(shop, now).end;
    this.held.open('next start-up', () => this.alarm.at(next, () => void this.startUp()));
    // It stays locked: guests come before opening time, and on holidays whose hours nobody has entered.
    if (!hours || !isWithin(hours, now)) this.messages.toast(OUTSIDE_HOURS, { position: 'bottom', cssClass: '' });
  }

  /**
   * Each watch passes its own half and the other keeps its last value. An undefined shop also
   * keeps the one known before. Parties that arrive before any shop are stored, and the figures
   * follow once the shop is there.
   */
  private take({ shop = this.shop, parties = this.parties }) {
    [this.shop, this.parties] = [shop, parties];
    if (!shop) return;
    const now = new Date();
    const line = registeredIn(callingPeriod(shop, now), parties);
    this.teams = line.filter(isInLine).length;
    this.estimate = kioskEstimate(waitSettings(shop.waitconfig), line, now);
    // Counted over the current hours, whereas teams and estimate use the calling period.
    this.lastServing = nowServing(registeredIn(currentHours(shop, now), parties));
  }
}
