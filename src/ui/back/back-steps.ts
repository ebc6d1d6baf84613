import { PathLocationStrategy } from '@angular/common';
import { inject, Injectable, Injector, NgZone } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { BackWatcher } from './back-watcher';
import { isCovered, PAGE_LEFT, takeWayOut, takeWayOutAtBack, wayOutOfPage } from './way-out';

/** What the browser's history keeps with each of the app's entries. */
interface Mark {
  /** Counted from the first in this tab. */
  step: number;
  isCover?: boolean;
  /** The address that its page was opened from. */
  from?: string;
}

type Listener = Parameters<PathLocationStrategy['onPopState']>[0];

const OPENINGS = ['ionModalWillPresent', 'ionPopoverWillPresent', 'ionAlertWillPresent', 'ionActionSheetWillPresent', 'ionWillOpen'];
const CLOSINGS = ['ionModalWillDismiss', 'ionPopoverWillDismiss', 'ionAlertWillDismiss', 'ionActionSheetWillDismiss', 'ionDidClose'];

/** What is closed often leads on at once, to a page or to the next dialog, which then takes over its step. */
const LEADS_ON_MS = 300;
/** A browser that cannot go where it is sent says nothing. */
const PATIENCE_MS = 1000;
/** A step would call off a reload, or the way to another site, until the browser has the first of the new page. */
const UNLOADING_MS = 5000;

const markOf = (state: unknown) => (state as { mark?: Mark } | null | undefined)?.mark;

/**
 * While something lies over a page, the browser's history has one more step, its cover. So "back" leaves the cover and not the page, also
 * where the page is the first in its tab; it is put back, and the press goes the way of a phone's back button.
 */
@Injectable()
export class BackSteps extends PathLocationStrategy {
  private readonly zone = inject(NgZone);
  private readonly injector = inject(Injector);
  private at: Mark = markOf(history.state) ?? { step: 0 };
  /** The browser takes a moment for each step. Whatever is written to the history meanwhile would land on the wrong one. */
  private travel?: { to: number; arrive: () => void; arrived: Promise<void> };
  private nextPath?: string;
  /** Where the last press would have led, had the page not its own way out. */
  private heading?: { path: string; step: number };
  /** The app itself goes back, and has asked what there was to ask. */
  private isOwnStep = false;
  private settling?: ReturnType<typeof setTimeout>;
  private unloadsSince = -Infinity;
  private readonly watcher = this.zone.runOutsideAngular(() => new BackWatcher(() => this.zone.run(() => this.backHeard())));

  override onPopState(listener: Listener) {
    super.onPopState(event => {
      if (event.type !== 'popstate' || !this.takes((event as PopStateEvent).state)) listener(event);
    });
    takeWayOutAtBack();
    this.zone.runOutsideAngular(() => {
      // Ionic shows a frame only after it has told of it.
      for (const name of OPENINGS) document.addEventListener(name, () => queueMicrotask(() => this.settle()));
      addEventListener('beforeunload', () => (this.unloadsSince = performance.now()));
      // A tap, or what was chosen in a menu, can also begin what its page has to ask about.
      for (const name of [...CLOSINGS, 'ionPopoverDidDismiss', 'click']) document.addEventListener(name, () => this.settleSoon());
    });
    // A reload keeps the cover, but not what lay there.
    this.settleSoon();
  }

  override path(includeHash?: boolean) {
    return this.nextPath ?? super.path(includeHash);
  }

  /** A page that is opened from a dialog takes the place of its cover. */
  override pushState(state: unknown, title: string, url: string, query: string) {
    const { heading = this.opener, at } = this;
    this.heading = undefined;
    if (heading?.path === url + query && !this.travel) {
      void this.go(heading.step - at.step);
      return this.replaceState(state, title, url, query);
    }
    this.write(url + query, () => {
      const { isCover, step } = this.at;
      this.at = { step: isCover ? step : step + 1, from: super.path(true) };
      const marked = { ...(state as object), mark: this.at };
      if (isCover) super.replaceState(marked, title, url, query);
      else super.pushState(marked, title, url, query);
    });
  }

  override replaceState(state: unknown, title: string, url: string, query: string) {
    const { at, opener } = this;
    if (!this.travel && url + query !== super.path(true)) {
      if (opener?.path === url + query) void this.go(opener.step - at.step);
      else if (at.isCover) void this.go(-1);
    }
    this.write(url + query, () => super.replaceState({ ...(state as object), mark: this.at }, title, url, query));
  }

  override back() {
    this.historyGo(-1);
  }

  override historyGo(steps = 0) {
    const go = () => {
      this.isOwnStep = true;
      super.historyGo(this.at.isCover && steps < 0 ? steps - 1 : steps);
    };
    if (this.travel) void this.travel.arrived.then(go);
    else go();
  }

  /** Where a page leads back to by its arrow, house or "Done", which must not leave it behind as a step. */
  private get opener() {
    const { from, step, isCover } = this.at;
    const leadsOn = this.injector.get(NavController)['direction'] === 'forward';
    return !leadsOn && from !== undefined ? { path: from, step: step - (isCover ? 2 : 1) } : undefined;
  }

  private write(path: string, put: () => void) {
    this.settleSoon();
    if (!this.travel) return put();
    this.nextPath = path;
    void this.travel.arrived.then(() => {
      this.nextPath = undefined;
      put();
    });
  }

  /** Whether the browser's step is no matter of the router's. */
  private takes(state: unknown): boolean {
    const from = this.at;
    const { step, isCover } = (this.at = markOf(state) ?? { step: from.step + 1 });
    if (this.travel?.to === step) {
      this.travel.arrive();
      return true;
    }
    if (isCover && !this.needsCover(from)) {
      // Nothing lies there any more. The next step is judged from where the person stood.
      this.at = from;
      super.historyGo(-1);
      return true;
    }
    if (step === from.step) return true;
    const isPress = step < from.step && !this.isOwnStep;
    this.isOwnStep = false;
    if (isPress) this.watcher.notePress();
    if (isPress && this.staysOnPage(from)) return true;
    document.dispatchEvent(new Event(PAGE_LEFT));
    return false;
  }

  /** What Back does instead of leaving the page. Browsers may also pass over a step, so it need not be one. */
  private staysOnPage(from: Mark): boolean {
    const { step } = this.at;
    if (this.needsCover(from)) {
      void this.go(from.step - step);
      document.dispatchEvent(new Event('backbutton'));
      return true;
    }
    if (from.isCover && step === from.step - 1) {
      super.historyGo(-1);
      return true;
    }
    const wayOut = wayOutOfPage();
    if (!wayOut) return false;
    this.heading = { path: super.path(true), step };
    void this.go(from.step - step).then(() => takeWayOut(wayOut));
    return true;
  }

  private backHeard() {
    document.dispatchEvent(new Event('backbutton'));
    // What has only been asked, or cannot be closed, needs a new watcher.
    this.settleSoon();
  }

  private go(steps: number): Promise<void> {
    const to = this.at.step + steps;
    let arrive!: () => void;
    const arrived = new Promise<void>(resolve => (arrive = resolve)).then(() => void (this.travel = undefined));
    this.travel = { to, arrive, arrived };
    this.zone.runOutsideAngular(() => setTimeout(arrive, PATIENCE_MS));
    super.historyGo(steps);
    return arrived;
  }

  /** Also for a page that has to ask, if it is the first: there is no step before it that the browser would tell of. */
  private needsCover({ step, isCover }: Mark): boolean {
    return isCovered() || (step === (isCover ? 1 : 0) && !!wayOutOfPage());
  }

  private settleSoon() {
    clearTimeout(this.settling);
    this.settling = this.zone.runOutsideAngular(() => setTimeout(() => this.settle(), LEADS_ON_MS));
  }

  private settle() {
    if (performance.now() - this.unloadsSince < UNLOADING_MS) return this.settleSoon();
    if (this.travel) return void this.travel.arrived.then(() => this.settle());
    const needsCover = this.needsCover(this.at);
    this.watcher.keepWatching(needsCover);
    if (needsCover === !!this.at.isCover) return;
    if (!needsCover) return void this.go(-1);
    this.at = { ...this.at, step: this.at.step + 1, isCover: true };
    super.pushState({ ...history.state, mark: this.at }, '', super.path(true), '');
  }
}
