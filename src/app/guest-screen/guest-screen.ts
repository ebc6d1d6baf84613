import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { distinctUntilChanged, filter, map } from 'rxjs';
import { Database, Held, type Release, Shell } from '#platform';
import { type ShopCodes, shopCodesPath, shopPath } from '#records';
import { askOnce, Messages, whileShown } from '#ui';
import { askPasscode } from '#ui/passcode';
import { DeviceLock, type LockedScreen } from '../device-lock';
import { AuthDataService } from '../session/auth-data.service';
import type { SessionUser } from '../session/session-user';
import { codesOf, UNKNOWN_PASSWORD } from '../session/shop-codes';

const OTHER_SHOP = {
  header: 'Please ask our staff',
  message: 'The account of this device now works in another shop. The device goes on once the account is back, or staff can unlock it.',
  buttons: ['Unlock'],
  digits: true,
  backdropDismiss: false,
} as const;

/** What the screens share that a shop hands to its guests: the way in, and the only ways out. */
@Injectable({ providedIn: 'root' })
export class GuestScreen {
  private readonly deviceLock = inject(DeviceLock);
  private readonly authdata = inject(AuthDataService);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);
  private readonly db = inject(Database);

  /**
   * Calls `start` once the session knows the member's shop, however long that takes, and again if it becomes another shop. A device
   * that is locked for a shop waits for that one instead, unless the member has left it. Until the release, it stays awake and shows no
   * status bar.
   */
  open(start: (shopkey: string) => void): Release {
    const held = new Held();
    let current: string | null | undefined;
    held.open('screen', () => this.stayOn());
    held.open('user', () =>
      this.authdata.user$.subscribe(user => {
        const shopkey = user?.shopkey || null;
        if (user === undefined || shopkey === current) return;
        current = shopkey;
        held.release('other shop', 'question');
        const own = this.deviceLock.shopkey;
        const isElsewhere = !!own && own !== current;
        const hasLeft = isElsewhere && !user?.shoplist?.some(entry => entry.shopkey === own);
        // Not at once: the navigation that brought the screen here may not have ended yet.
        if (!current || hasLeft) held.after('no member', 0, () => this.giveUp(user));
        else if (isElsewhere) void this.waitForStaff(own, held);
        else start(current);
      }),
    );
    return () => held.releaseAll();
  }

  /** Like `open`, for a screen that also works without a shop. Only while its person has one is there anything behind it to lock away. */
  hold(screen: LockedScreen): Release {
    const held = new Held();
    const isStaff$ = this.authdata.user$.pipe(
      filter(user => user !== undefined),
      map(user => !!user?.shopkey),
      distinctUntilChanged(),
    );
    held.open('screen', () => this.stayOn());
    held.open('user', () => isStaff$.subscribe(isStaff => (isStaff ? this.lock(screen) : void this.deviceLock.unlock())));
    return () => held.releaseAll();
  }

  /** Keeps the device awake and its status bar hidden, until the release. */
  stayOn(): Release {
    void this.shell.screen.keepAwake(true);
    void this.shell.screen.showStatusBar(false);
    return () => {
      void this.shell.screen.keepAwake(false);
      void this.shell.screen.showStatusBar(true);
    };
  }

  /** With a shop, the device serves the guests of that one only. */
  lock(screen: LockedScreen, shopkey?: string) {
    this.deviceLock.lock(screen, shopkey);
  }

  /** For `askPasscode`. */
  readonly verify = (typed: string) => this.isManagersCode(typed, this.authdata.codes);

  /** For the same question: staff cannot know that an empty entry is right. */
  get hint() {
    const { codes } = this.authdata;
    return codes && !codes.password_manage ? 'No password has been set yet. Leave this empty.' : undefined;
  }

  async leaveWithCode(held: Held) {
    if (await this.isStaff(held)) await this.leave();
  }

  /** For what only staff may change on the screen, which guests can touch. */
  async isStaff(held: Held) {
    return !this.deviceLock.screen() || this.askForCode(held);
  }

  async leave(address = '/home') {
    await this.deviceLock.unlock();
    await this.nav.navigateRoot(address);
  }

  private async askForCode(held: Held) {
    const messages = this.messages.withDefaults({ toast: { position: 'middle', cssClass: 'middleToast' } });
    const { hint: message, verify } = this;
    const question = { header: 'Enter Password', message, placeholder: 'Enter password', wrong: 'Not matched password', verify };
    return !!(await askOnce(held, 'question', () => askPasscode(messages, question)));
  }

  /** An empty entry is right in a shop without a code; nothing is while the codes are not known. */
  private isManagersCode(typed: string, codes: ShopCodes | undefined): boolean | string {
    if (!codes) return UNKNOWN_PASSWORD;
    return this.authdata.tries.judge(typed === String(codes.password_manage ?? ''), ['device', 'wrongExitCodes']);
  }

  /** Only the shop that the device was set up for can let it go. */
  private async waitForStaff(shopkey: string, held: Held) {
    const verify = async (typed: string) => this.isManagersCode(typed, await this.codesAt(shopkey));
    const asked = whileShown(held, 'question', askPasscode(this.messages, { ...OTHER_SHOP, verify }));
    if (await held.latest('other shop', asked)) await this.leave();
    else await this.waitForStaff(shopkey, held);
  }

  /** The session knows only those of the shop that the account works in now. It still belongs to the other one, and may read them. */
  private async codesAt(shopkey: string): Promise<ShopCodes | undefined> {
    try {
      const [shop, codes] = await Promise.all([this.db.current(shopPath(shopkey)), this.db.current(shopCodesPath(shopkey))]);
      return codesOf(shop ?? {}, codes ?? {});
    } catch (error) {
      console.warn("The shop's codes could not be read.", error);
      return undefined;
    }
  }

  private async giveUp(user: SessionUser | null) {
    this.messages.toast('No shop member', { duration: 2500, position: 'middle', cssClass: 'middleToast' });
    // Whoever set the device up has left its shop, where nobody is to find their orders, their card or their other shops.
    if (user && this.deviceLock.screen()) await this.authdata.signout();
    await this.leave();
  }
}
