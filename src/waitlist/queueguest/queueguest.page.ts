/*
 * Shows a guest the live state of one waiting entry, whose id comes from the route. The entry is
 * watched from entering the page until leaving it; while it is in line, the shop and its line are
 * watched as well, and take() works out the place once these have arrived. A cancellation goes
 * through changeEntry(), and its effect comes back through the same watcher as a change made by
 * staff. Watchers and timers are kept in `held`, which lets go of them together when the page is
 * left.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Database, Held, keepWatchingDoc, Shell } from '#platform';
import { linePath, type PlaceInLine, type Shop, shopPath, toDate, type WaitingEntry, waitingEntryPath } from '#records';
import { isInLine } from '#records/waitlist';
import { askOnce, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { changeEntry } from '../change-entry';
import * as waitlistIcons from '../icons';
import { TwoDigitsPipe } from '../words';
import { getSuffix, placeInLine } from './place';

useIcons(waitlistIcons);

const NOT_FOUND = 'No matched waiting found';

/** A guest follows their own entry: their place in line, the call, the end. Knowing the entry's id is all it takes. */
@Component({
  selector: 'app-queueguest',
  imports: [UiModule, TwoDigitsPipe],
  templateUrl: './queueguest.page.html',
  styleUrl: './queueguest.page.scss',
})
export class QueueguestPage {
  private readonly route = inject(ActivatedRoute);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  entry?: WaitingEntry;
  registeredDate?: Date;
  /** The guest's place; 0 for none. */
  waitTeam = 0;
  waitTeamUnit = '';
  lastServing = '';
  loading = true;
  /** A call would not get through. */
  unreachable = false;

  private readonly id = this.route.snapshot.paramMap.get('doc') ?? '';
  private shop?: Shop;
  private parties?: PlaceInLine[];

  ionViewWillEnter() {
    if (!this.id) return this.sendHome('No waiting key found');
    // A slash would add a segment to the document's path and so name something other than an
    // entry.
    if (this.id.includes('/')) return this.sendHome(NOT_FOUND);
    this.held.open('entry', () =>
      keepWatchingDoc(this.db, waitingEntryPath(this.id), {
        next: entry => (entry ? this.takeEntry(entry) : this.sendHome(NOT_FOUND)),
        // A lost connection is reported only after two seconds, so that a short gap does not alarm
        // the guest; for its return the delay is 0.
        live: isLive => this.held.after('connection', isLive ? 0 : 2000, () => (this.unreachable = !isLive)),
      }),
    );
    // paused$ also reports that the app goes to sleep, which is passed over here; only waking
    // renews the connection.
    this.held.open('waking', () => this.shell.app.paused$.subscribe(paused => paused || void this.db.renewConnection()));
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  async onCancel() {
    const message = 'You understand that you will need to register again for a new waiting.';
    const ask = () => this.messages.confirm({ header: 'Cancel Waiting', message, cancel: 'Close', ok: 'Confirm' });
    if (!(await askOnce(this.held, 'cancel', ask))) return;
    // The status may have changed while the question was open. A party that was called or seated
    // meanwhile is left as it is, without an error, and the watcher shows its new status.
    await changeEntry(this.db, this.id, ['wait'], { status: 'cancel', cancelby: 'Custormer' }).catch(error =>
      tellFailure(this.messages, 'Your waiting was not cancelled.', error),
    );
  }

  private takeEntry(entry: WaitingEntry) {
    this.entry = entry;
    this.registeredDate = toDate(entry.createdate);
    // A waiting entry goes on loading until take() knows its place; in another status there is no
    // place to wait for.
    if (entry.status !== 'wait') this.loading = false;
    // This runs at each change of the entry, so the two further watchers are opened only if they
    // are not there yet, and are released once the party is out of line.
    if (!isInLine(entry)) this.held.release('shop', 'line');
    else if (!this.held.has('line')) this.followLine(entry.shopkey);
  }

  private followLine(shopkey: string) {
    // A missing shop counts as an empty one and a missing line as no parties; otherwise take()
    // would wait for them without end.
    this.held.open('shop', () => keepWatchingDoc(this.db, shopPath(shopkey), { next: (shop = {}) => this.take({ shop }) }));
    this.held.open('line', () =>
      keepWatchingDoc(this.db, linePath(shopkey), { next: line => this.take({ parties: line?.parties ?? [] }) }),
    );
  }

  /**
   * Gets only the part that has changed, and the defaults fill in the other from the last time.
   * The two arrive in either order, so nothing is worked out until both are there.
   */
  private take({ shop = this.shop, parties = this.parties }) {
    [this.shop, this.parties] = [shop, parties];
    if (!this.entry || !shop || !parties) return;
    // Sets waitTeam and lastServing by the names that placeInLine() returns. Renaming either on
    // one side only would leave the page with old values and no complaint from the compiler.
    Object.assign(this, placeInLine(this.entry, parties, shop, new Date()));
    this.waitTeamUnit = getSuffix(this.waitTeam);
    this.loading = false;
  }

  private sendHome(why: string) {
    this.messages.toast(why, { duration: 2500 });
    // Not at once: the navigation that brought the page here may not have ended yet.
    this.held.after('home', 0, () => void this.nav.navigateRoot('/home'));
  }
}
