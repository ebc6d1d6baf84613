/*
 * Shows the shop's waitlist banners and the TVs in 'wait' mode, and carries out what the staff
 * change on them. The shop comes in through one subscription, and each emission rebuilds the
 * banner list in the order that the draft holds. Uploads and removals go through `settings` and
 * come back by that same subscription, so no handler edits the list for them. A drag changes just
 * the list and the draft, which the parent reads when it saves the setup.
 */
import { Component, EventEmitter, inject, Input, type OnDestroy, type OnInit, Output } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held, Shell } from '#platform';
import { isPlatformStaff, type Shop, shopPath } from '#records';
import { inOrderOf, type StoredImage, type TvDisplay, waitlistBannersOf } from '#records/screens';
import { contentTypeOf, extensionOf, type PairingWords, pairTv, ScreenSettings, TvDisplays } from '#screens/tv';
import { askOnce, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { type Dragged, type FilePicker, followDrag, takeFiles } from '#ui/editing';
import { BannerDraft } from './banner-draft';

const MOST_BANNERS = 5;
const PAIRING: PairingWords = {
  header: 'Connect TV Screen',
  emptyPin: 'Enter Pin Code on the TV screen to connect',
  wrongPin: 'Wrong Pin Code',
  askName: { header: 'Enter a TV screen name' },
};

/** The setup's part on the TVs that show the waitlist, and their banners. All but the banners' order is stored at once. */
@Component({
  selector: 'app-wait-screens',
  imports: [UiModule, IonReorder, IonReorderGroup],
  templateUrl: './wait-screens.component.html',
  styleUrl: './wait-screens.component.scss',
})
export class WaitScreensComponent implements OnInit, OnDestroy {
  @Input({ required: true }) shopkey = '';
  @Input() connectTvList: Doc<TvDisplay>[] = [];
  /**
   * Changed in place and not replaced here: a parent that hands its own draft in reads the same
   * object when it saves.
   */
  @Input() draft = new BannerDraft();
  @Output() readonly imgUploadingChange = new EventEmitter<boolean>();

  readonly gv = inject(GlobalVarService);
  readonly tvs = inject(TvDisplays);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages);
  readonly held = new Held();
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly settings = inject(ScreenSettings);

  waitScreenBanner: StoredImage[] = [];
  bannerReorderMode = false;
  imgUploading = false;
  private shop?: Shop;

  get waitTvs() {
    return this.connectTvList.filter(({ data }) => data.display_mode === 'wait');
  }

  get isFull() {
    return this.waitScreenBanner.length >= MOST_BANNERS;
  }

  /**
   * A choice in the draft wins over the stored one. With `??` a drafted false counts too: draft
   * false over stored true gives false, while an undefined draft falls back to the shop, and a
   * shop without the field gives false.
   */
  get bannerCover() {
    return this.draft.bannerCover ?? !!this.shop?.waitconfig?.bannerCover;
  }

  get showsUuids() {
    return isPlatformStaff(this.gv.user);
  }

  ngOnInit() {
    this.held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        this.shop = shop?.data;
        // The drafted order is applied again on each emission, so that a change from another
        // device does not undo a drag that is not stored yet.
        this.waitScreenBanner = inOrderOf(waitlistBannersOf(this.shop), this.draft.order);
      }),
    );
  }

  ngOnDestroy() {
    this.held.releaseAll();
    // The draft can belong to the parent and outlive this component; left filled, it would carry
    // an abandoned order into the next setup.
    this.draft.clear();
  }

  onConnectForAndroidTV() {
    return pairTv(this, PAIRING);
  }

  async alertDeleteTV({ id }: Doc<TvDisplay>) {
    if (!(await this.confirm('Delete TV connecting', 'This TV will be disconnected immediately without saving.'))) return;
    await this.tvs.release(id, { keepName: true }).catch(error => tellFailure(this.messages, 'The TV was not disconnected.', error));
  }

  async onUploadChange(picker: FilePicker) {
    const [file] = takeFiles(picker);
    // No file, or one without an extension, ends here silently. A file with an extension but no
    // known content type gets a toast that names the extension.
    if (!file || extensionOf(file) === undefined) return;
    if (!contentTypeOf(file)) return void this.messages.toast(`Not supported file: ${extensionOf(file)}`);
    this.imgUploadingChange.emit((this.imgUploading = true));
    try {
      await this.settings.addWaitlistBanner(this.shopkey, file, this.draft.order);
    } catch (error) {
      tellFailure(this.messages, 'The image was not added.', error);
    } finally {
      // Runs after a failure as well, otherwise the parent would go on believing that an upload is
      // under way.
      this.imgUploadingChange.emit((this.imgUploading = false));
    }
  }

  async alertRemoveTVImage(image: StoredImage) {
    if (await this.confirm('Are you sure remove this image?', 'Image will be deleted immediately without saving.'))
      await this.removeTVImage(image);
  }

  async removeTVImage(image: StoredImage) {
    try {
      await this.settings.removeBanner(this.shopkey, image, this.draft.order);
      this.messages.toast('The image file has been removed.');
    } catch (error) {
      tellFailure(this.messages, 'The image was not removed.', error);
    }
  }

  doBannerReorder(drop: Dragged) {
    followDrag(this.waitScreenBanner, drop);
    // Read after `followDrag`, which rearranges the list in place: with a and b, a drag from 0 to
    // 1 leaves the order b, a.
    this.draft.order = this.waitScreenBanner.map(({ url }) => url);
  }

  async toggleTVImageOption(bannerCover: boolean) {
    this.draft.bannerCover = bannerCover;
    // Any `waitconfig` counts as a finished setup, so the first one waits for "Save Settings".
    if (!this.shop?.waitconfig) return;
    await this.db
      .update(shopPath(this.shopkey), { 'waitconfig.bannerCover': bannerCover })
      .catch(error => tellFailure(this.messages, 'The setting was not saved.', error));
    // Reached after a refused update too, because the catch has already dealt with the error. The
    // getter then shows the stored value again.
    this.draft.bannerCover = undefined;
  }

  private confirm(header: string, message: string) {
    return askOnce(this.held, 'question', () => this.messages.confirm({ header, message, ok: 'Confirm' }));
  }
}
