/*
 * Manages a shop's paired TVs: connecting them, choosing what each displays and letting them go.
 * On opening, the page finds the user's shop, follows its TVs, has the screen settings completed
 * and only then follows the shop document, from which `screen` is filled. The shop key has to be
 * set before the other steps, which all use it. Failed changes are told in a toast, while failed
 * settings set `failed`, from which `configureMigration` can be run again.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held, Shell } from '#platform';
import { shopPath } from '#records';
import { type DisplayMode, type ScreenConfig, screenConfigOf, type TvDisplay } from '#records/screens';
import { askOnce, Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { type PairingWords, pairTv, ScreenSettings, TvDisplays } from '../tv';
import '../tv/icons';
import { confirmOrCancel, countMark } from '../tv/tv-editor';
import { SignageSectionComponent } from './signage-section.component';
import { VoiceComponent } from './voice.component';
import { WaitBoardComponent } from './wait-board.component';

const PAIRING: PairingWords = {
  header: 'AndroidTV 연결',
  emptyPin: '핀 코드를 입력하세요.',
  wrongPin: '잘못 된 핀 코드 입니다.',
  askName: { subHeader: '이름(별칭)을 입력하세요.' },
  cancelled: 'Cancel',
};

/**
 * The values are handed to `setMode` as they stand, with their uneven capitals, and `NEEDS` is
 * keyed by the same spelling.
 */
const MODES = [
  { text: 'Waiting', value: 'wait' },
  { text: 'Pickup', value: 'Pickup' },
  { text: 'Promotion Slider', value: 'Promotion' },
  { text: 'Digital Signage', value: 'Digital Signage' },
] as const;

/** The boards that show nothing without their settings. */
const NEEDS: Partial<Record<DisplayMode, { field: 'waitconfig' | 'pickupboard_orderstate'; ifMissing: string }>> = {
  wait: { field: 'waitconfig', ifMissing: 'Waiting List 기능을 활성화 해주세요.' },
  Pickup: { field: 'pickupboard_orderstate', ifMissing: 'Pickup Board 기능을 활성화 해주세요.' },
};

/** Pairs TVs with the shop and tells each what to show. Its sections set up what they show. */
@Component({
  selector: 'app-android-tv-setting',
  imports: [UiModule, SignageSectionComponent, VoiceComponent, WaitBoardComponent],
  templateUrl: './android-tv-setting.page.html',
  styleUrl: './android-tv-setting.page.scss',
})
export class AndroidTvSettingPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  readonly tvs = inject(TvDisplays);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  readonly held = new Held(inject(DestroyRef));
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly settings = inject(ScreenSettings);
  private readonly nav = inject(NavController);

  shopkey = '';
  connectTvList: Doc<TvDisplay>[] = [];
  /** Unset until the server's document was seen. */
  screen?: ScreenConfig;
  failed = false;
  protected readonly countMark = countMark;

  async ngOnInit() {
    const user = await this.held.latest('user', this.authdata.knownUser());
    if (!user?.shopkey) {
      this.messages.toast('No shop member');
      // Not at once: the navigation that brought the page here may not have ended yet.
      return this.held.after('no member', 0, () => void this.nav.navigateRoot('/home'));
    }
    this.shopkey = user.shopkey;
    // The TVs are followed independently of the settings, so the list can fill even if completing
    // these fails.
    this.held.open('tvs', () => this.tvs.follow(this.shopkey, tvs => (this.connectTvList = tvs)));
    await this.configureMigration();
  }

  /**
   * Clears an earlier failure first, so it can serve as a retry. `initAndroidTVSetting` is reached
   * only on success; after a failure `screen` is not filled from here.
   */
  async configureMigration() {
    this.failed = false;
    try {
      await this.held.latest('migration', this.settings.complete(this.shopkey));
      this.initAndroidTVSetting();
    } catch (error) {
      console.warn('The TV settings were not read.', error);
      this.failed = true;
    }
  }

  initAndroidTVSetting() {
    this.held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        // The stream may carry no shop or a different one; neither may replace the settings of the
        // shop this page was opened for.
        if (shop?.id === this.shopkey) this.screen = screenConfigOf(shop.data);
      }),
    );
  }

  onConnectForAndroidTV() {
    return pairTv(this, PAIRING);
  }

  async onDisplayMode({ id }: Doc<TvDisplay>) {
    const mode = await askOnce(this.held, 'question', () => this.messages.sheet({ header: 'Display Mode', buttons: [...MODES, 'Cancel'] }));
    // Both a dismissed sheet and its Cancel button leave the mode as it was.
    if (!mode || mode === 'Cancel') return;
    try {
      const need = NEEDS[mode];
      // Read from the database at this moment, not from `screen`. Promotion and Digital Signage
      // have no entry in `NEEDS`, so nothing is read for them and the chosen mode is set.
      const isMissing = need && !(await this.db.current(shopPath(this.shopkey)))?.[need.field];
      if (isMissing) this.messages.toast(need.ifMissing);
      // A board without its settings is not just refused: the TV is set to NONE, so its former
      // mode does not stay either.
      tellIfQueued(this.messages, await this.tvs.setMode(id, isMissing ? 'NONE' : mode));
    } catch (error) {
      tellFailure(this.messages, 'The display mode was not changed.', error);
    }
  }

  async onDeleteTV({ id, data }: Doc<TvDisplay>) {
    // The TV's name is the header, so the person can see which one is about to go.
    if (!(await confirmOrCancel(this.messages, this.held, { header: data.name }))) return;
    await this.tvs.release(id).catch(error => tellFailure(this.messages, 'The TV was not disconnected.', error));
  }

  protected pairedAt({ connect_date = '' }: TvDisplay) {
    // An absent or unreadable date parses to NaN, which is falsy and becomes null.
    return Date.parse(connect_date) || null;
  }
}
