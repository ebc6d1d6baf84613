/*
 * Follows a shop and its line live while a guest fills in a form of several steps, and registers
 * the party at the end. Entering the page opens the link, the link opens the shop and the line,
 * and a change of either runs take(), which works out the figures anew. onNext() checks the form
 * and moves it on; addQueue() hands it to Reception and then opens the guest's status page.
 */
import { Component, inject, type OnDestroy } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Database, Held, keepWatchingDoc } from '#platform';
import { countText, linePath, type PlaceInLine, type QrLink, qrLinkPath, type Shop, shopPath, ShopStatus, twoDigits } from '#records';
import {
  callingPeriod,
  currentHours,
  isWithin,
  lastNumber,
  nowServing,
  numberAfter,
  phoneEstimate,
  registeredIn,
  runningDay,
  TEST_CONTACT,
  waitSettings,
} from '#records/waitlist';
import { Messages, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { WaitlistAlarm } from '../alarm';
import * as waitlistIcons from '../icons';
import { ClosedNoticeComponent } from '../registration/closed-notice.component';
import { LineFiguresComponent } from '../registration/line-figures.component';
import { KINDS, PartyCountersComponent } from '../registration/party-counters.component';
import { PhonePadComponent } from '../registration/phone-pad.component';
import { type Desk, Reception } from '../registration/reception';
import { Registration } from '../registration/registration';
import { OUTSIDE_HOURS } from '../words';

useIcons(waitlistIcons);

const FEWEST_DIGITS = 9;
/**
 * The time in which a link that is missing or names no shop may still turn up before the guest is
 * sent home.
 */
const NO_SHOP_PATIENCE_MS = 11_000;

/** What the shop's QR code opens: a guest joins the waitlist on their own phone, without an account. */
@Component({
  selector: 'app-queuesystem-qr',
  imports: [UiModule, ClosedNoticeComponent, LineFiguresComponent, PartyCountersComponent, PhonePadComponent],
  templateUrl: './queuesystem-qr.page.html',
  styleUrl: './queuesystem-qr.page.scss',
})
export class QueuesystemQrPage implements Desk, OnDestroy {
  private readonly gv = inject(GlobalVarService);
  private readonly route = inject(ActivatedRoute);
  private readonly db = inject(Database);
  private readonly nav = inject(NavController);
  private readonly reception = inject(Reception);
  private readonly alarm = inject(WaitlistAlarm);

  form = new Registration();
  link?: QrLink;
  shop?: Shop;
  /** The business day's last number. */
  waitNumber = 0;
  nextNumber = 1;
  waitTeam = 0;
  /** Minutes. */
  estimate?: number;
  lastServing = '';
  /** A preview: another guest may be quicker. */
  currNumber = '';

  /** Released when the page is left. */
  readonly held = new Held();
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  /** The done view stays while the status page opens below it. */
  private readonly heldBeyond = new Held();
  private readonly qrkey = this.route.snapshot.paramMap.get('qrkey') ?? '';
  private parties: PlaceInLine[] = [];

  /** Anybody can found a shop. Until it is approved, only its staff see its form and its words. */
  get isPending() {
    // A guest without an account has no shopkey to match the link's, so a pending shop is closed
    // to them, while a user of that same shop gets the form.
    return this.shop?.status === ShopStatus.pending && this.gv.user?.shopkey !== this.link?.shopkey;
  }

  get isClosed() {
    // Only an explicit false closes the form; a missing waitAvailable leaves it open.
    return this.isPending || this.shop?.waitconfig?.waitAvailable === false;
  }

  /** "2 adults", "2 childs" */
  get people() {
    // A kind with the count 0 gives an empty list, which flatMap drops, so two adults alone give a
    // single text.
    return KINDS.flatMap(({ counted, one }) => {
      const count = this.form[counted];
      return count ? [countText(count, one.toLowerCase())] : [];
    });
  }

  ionViewWillEnter() {
    this.reception.timeoutCounterFunc(this);
    this.held.open('link', () => keepWatchingDoc(this.db, qrLinkPath(this.qrkey), { next: link => this.takeLink(link) }));
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  ngOnDestroy() {
    this.held.releaseAll();
    this.heldBeyond.releaseAll();
  }

  onNext() {
    const complaint = this.form.complaint(this.form.digits.length >= FEWEST_DIGITS);
    if (complaint) return void this.messages.toast(complaint);
    this.currNumber = twoDigits(this.nextNumber);
    // Step 3 is the last, so a further tap there changes nothing.
    this.form.step = Math.min(this.form.step + 1, 3);
  }

  async addQueue() {
    const { form } = this;
    const registered = await this.reception.register(this, { qrkey: this.qrkey });
    // Without a registration there is no status page to open, and what the guest has entered is
    // not cleared here.
    if (!registered) return;
    form.loading = true;
    if (form.party.contact === TEST_CONTACT) return;
    try {
      await this.nav.navigateForward(`/waitingguest/${registered.id}`);
    } finally {
      // In the finally block, so that the form is cleared and the number shown even if the
      // navigation fails. By now the page may have been left and `held` released, which is why the
      // done view is given `heldBeyond`.
      this.allInfoClear();
      await this.reception.showDone(this.heldBeyond, registered, this.lastServing);
    }
  }

  restart() {
    return this.reception.offerRestart(this);
  }

  allInfoClear() {
    // ITU_T is the one value carried over to the new form; the rest starts afresh.
    this.form = new Registration(this.form.ITU_T);
  }

  private takeLink(link: QrLink | undefined) {
    this.link = link;
    if (!link?.shopkey) return this.held.after('shop', NO_SHOP_PATIENCE_MS, () => this.sendHome('No shop member'));

    // Cached data may hold old settings or hours, so the greeting waits for the first shop that
    // comes from the server and is then not repeated for later changes. take() uses the cached
    // shop as well, so that the figures appear sooner.
    let welcomed = false;
    this.held.open('shop', () =>
      keepWatchingDoc(this.db, shopPath(link.shopkey), {
        next: (shop = {}, { fromCache }) => {
          this.take({ shop });
          if (!welcomed && !fromCache) void this.welcome(shop);
          welcomed ||= !fromCache;
        },
      }),
    );
    this.held.open('line', () =>
      keepWatchingDoc(this.db, linePath(link.shopkey), { next: line => this.take({ parties: line?.parties ?? [] }) }),
    );
  }

  /** Outside the hours a guest may still register; on a day without any, not. */
  private async welcome(shop: Shop) {
    const now = new Date();
    const hours = currentHours(shop, now);
    // Missing settings are dealt with first, since the hours do not matter without them. On a day
    // marked 'Closed' there are no hours, and the guest is sent home; with 'PM 5:00~AM 2:00', one
    // who comes at four in the afternoon only sees the notice and can go on.
    if (!shop.waitconfig) {
      const address = await this.reception.tellNoSettings(this);
      if (address) await this.nav.navigateRoot(address);
    } else if (!hours) this.sendHome(OUTSIDE_HOURS);
    else if (!isWithin(hours, now)) this.messages.toast(OUTSIDE_HOURS);
  }

  /**
   * Gets the part that has changed, or an empty object when only time has passed; the defaults
   * keep the rest. Parties that arrive before the shop are just stored, as no business day can be
   * worked out without it.
   */
  private take({ shop = this.shop, parties = this.parties }) {
    [this.shop, this.parties] = [shop, parties];
    if (!shop) return;
    const now = new Date();
    const day = runningDay(shop, now);
    const line = registeredIn(callingPeriod(shop, now), parties);
    // Numbers start again with each business day, so the last one is sought only among the running
    // day's parties, although the line may reach further back.
    this.waitNumber = lastNumber(registeredIn(day, line));
    this.nextNumber = numberAfter(this.waitNumber, line);
    // A called party no longer counts here but keeps its number: if one of two parties is called,
    // waitTeam is 1 and waitNumber stays 2.
    this.waitTeam = line.filter(({ status }) => status === 'wait').length;
    this.estimate = phoneEstimate(waitSettings(shop.waitconfig), line);
    // Drawn from the registrations within the opening hours, not from the calling period's line as
    // the figures above are.
    this.lastServing = nowServing(registeredIn(currentHours(shop, now), parties));
    // When the business day ends, no document needs to change, yet the figures do. The alarm
    // therefore runs take() again, which also sets the alarm for the end of the next day.
    this.held.open('day', () => this.alarm.at(day.end, () => this.take({})));
  }

  private sendHome(why: string) {
    this.messages.toast(why);
    void this.nav.navigateRoot('/home');
  }
}
