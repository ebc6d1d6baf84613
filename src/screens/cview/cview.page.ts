import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { image, trash } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { CustomerScreenSwitch } from '#app/devices';
import { GuestScreen } from '#app/guest-screen';
import { ImageUploadService } from '#app/image-upload';
import { Database, deleteField, Held, keepWatchingDoc } from '#platform';
import { storedPicture } from '#platform/files';
import {
  type BillDocket,
  type BusinessDay,
  type CustomerScreenFeed,
  customerScreenPath,
  type Shop,
  shopPath,
  type SubBill,
  toDate,
} from '#records';
import { askOnce, Messages, tellFailure, tellIfQueued, useIcons, whileShown } from '#ui';
import { RunningDay } from '#ui/clock';
import { type FilePicker, takeFiles } from '#ui/editing';
import { LoopingVideoComponent } from '#ui/video';
import { CustomerBillPanel } from '../bill/customer-bill-panel';
import { CornerMenuComponent } from '../frame/corner-menu.component';
import { LoyaltyHandOver } from './loyalty-hand-over';
import { StandbyComponent } from './standby.component';

useIcons({ image, trash });

const IN_USE = 'In use.\nThe payment process will be displayed';
const NOT_IN_USE = "Not in use.\nThe Payment process isn't displayed";
const REMOVE_BACKGROUND = { header: 'Remove Background', message: 'Background will be applied as default image.', ok: 'Confirm' };

/** The screen that faces the customers at the counter: the bill that is being paid, and otherwise the shop's card. */
@Component({
  selector: 'app-cview',
  imports: [IonIcon, CustomerBillPanel, CornerMenuComponent, LoopingVideoComponent, StandbyComponent],
  providers: [LoyaltyHandOver],
  templateUrl: './cview.page.html',
  styleUrl: './cview.page.scss',
  host: { class: 'sv-dark' },
})
export class CviewPage implements OnInit {
  shopkey = '';
  shopdata: Shop | null = null;
  tbldata: BillDocket[] = [];
  splitbill: SubBill[] = [];
  /** Counted from 1. A touch on a tab holds until the till's next change. */
  splitselected = 0;
  showbill = false;
  uploading = false;
  /** When the till has last changed the bill. */
  private shownAt?: Date;
  private dayStart?: Date;

  private readonly db = inject(Database);
  private readonly imgupload = inject(ImageUploadService);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly screen = inject(GuestScreen);
  private readonly screenSwitch = inject(CustomerScreenSwitch);
  private readonly runningDay = inject(RunningDay);
  private readonly handOver = inject(LoyaltyHandOver);

  get showsBill() {
    return this.showbill && this.gv.viewbillmode && !!this.splitbill[this.splitselected - 1];
  }

  get secondScreenBgUrl() {
    return storedPicture(this.shopdata?.secondScreenBg?.url);
  }

  ngOnInit() {
    this.getShopdata();
    this.held.open('screen', () =>
      this.screen.open(shopkey => {
        this.screen.lock('secondScreen');
        this.shopkey = shopkey;
        this.init();
      }),
    );
  }

  init() {
    if (!this.shopkey) return;
    this.showbill = false;
    void this.handOver.monitorCurrentStep(this.shopkey);
    this.makesnap();
    void this.getViewbillmode();
  }

  async askForBackground(picker: HTMLElement) {
    if (await this.screen.isStaff(this.held)) picker.click();
  }

  async htmlupload(picker: FilePicker) {
    const [file] = takeFiles(picker);
    if (!file) return;
    const { shopkey } = this;
    await this.whileUploading('The background was not changed.', async () => {
      const [secondScreenBg, smallCopy] = await this.imgupload.imgupload(file, 'shopStuff', shopkey);
      this.imgupload.delete(smallCopy.path);
      try {
        await this.db.update(shopPath(shopkey), { secondScreenBg });
      } catch (error) {
        this.imgupload.delete(secondScreenBg.path);
        throw error;
      }
    });
  }

  async askRemoveBg() {
    if (!(await this.screen.isStaff(this.held))) return;
    if (await askOnce(this.held, 'question', () => this.messages.confirm(REMOVE_BACKGROUND))) await this.removeBg();
  }

  /** The shop lets go of the picture first, so that it never names a file that is gone. */
  removeBg() {
    return this.whileUploading('The background was not removed.', async () => {
      const path = this.shopdata?.secondScreenBg?.path;
      if (!path) return;
      const outcome = await this.db.update(shopPath(this.shopkey), { secondScreenBg: deleteField() });
      tellIfQueued(this.messages, outcome);
      if (outcome === 'stored') this.imgupload.delete(path);
    });
  }

  doEscape() {
    return this.screen.leaveWithCode(this.held);
  }

  private async whileUploading(failure: string, work: () => Promise<void>) {
    if (this.uploading) return;
    this.uploading = true;
    try {
      await work();
    } catch (error) {
      tellFailure(this.messages, failure, error);
    } finally {
      this.uploading = false;
    }
  }

  private getShopdata() {
    this.held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        this.shopdata = shop?.data ?? null;
        this.held.open('day', () => this.runningDay.follow(this.shopdata?.resettime, day => this.beginDay(day)));
      }),
    );
  }

  /** Its till was switched off with that bill open. */
  private beginDay({ start }: BusinessDay) {
    this.dayStart = start;
    if (this.isOfToday || !this.showbill) return;
    this.showbill = false;
    this.handOver.tillShows(undefined, false);
  }

  private get isOfToday() {
    return !this.dayStart || !this.shownAt || this.shownAt >= this.dayStart;
  }

  private makesnap() {
    this.held.open('feed', () => keepWatchingDoc(this.db, customerScreenPath(this.shopkey), { next: feed => this.takeFeed(feed) }));
  }

  private takeFeed(feed: CustomerScreenFeed | undefined) {
    if (feed?.mode !== 'bill') return;
    this.tbldata = feed.tbldata ?? [];
    this.splitbill = feed.splitbill ?? [];
    this.splitselected = feed.splitselected ?? 0;
    this.shownAt = toDate(feed.updatedDate);
    this.showbill = !!feed.showbill && this.isOfToday;
    this.handOver.tillShows(this.splitbill[this.splitselected - 1], this.showbill);
  }

  private async getViewbillmode() {
    await this.held.latest('setting', this.screenSwitch.read(this.shopkey));
    const message = this.gv.viewbillmode ? IN_USE : NOT_IN_USE;
    void whileShown(this.held, 'announcement', this.messages.alert({ header: 'Payment Process', message, duration: 3500 }));
  }
}
