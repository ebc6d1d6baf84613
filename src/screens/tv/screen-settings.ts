import { inject, Injectable } from '@angular/core';
import { Database, within } from '#platform';
import { FileStore, PictureDecoder } from '#platform/files';
import { type Changes, isEqual, type Shop, shopPath } from '#records';
import {
  bannerCopiesOf,
  inOrderOf,
  NO_ICON,
  screenConfigOf,
  type SignageList,
  type StoredImage,
  type VoiceOption,
  waitlistBannersOf,
} from '#records/screens';
import { withChanges } from '#records/settings';

const ANSWER_MS = 15_000;
const CONTENT_TYPES = new Map([
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['png', 'image/png'],
]);

export const extensionOf = ({ name }: File) => (name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : undefined);

/** Nothing for a file that the TVs do not take; "photo.JPG" is one. */
export const contentTypeOf = (file: File) => CONTENT_TYPES.get(extensionOf(file) ?? '');

/** What the TVs show, in their order. */
const shownBanners = (images: StoredImage[]): Changes<Shop> => ({ 'configure.screen.wait.images': images });

/** The waitlist's own two lists of its banners, in the order of their upload. In a shop without a waitlist they would make it look set up. */
const waitlistCopies = (shop: Shop, images: StoredImage[]): Changes<Shop> =>
  shop.waitconfig ? { 'waitconfig.bannerpath': images.map(({ path }) => path), 'waitconfig.bannerurls': images.map(({ url }) => url) } : {};

const without = (images: StoredImage[], { url }: StoredImage) => images.filter(image => image.url !== url);
/** At the end, and once, whatever has become of the answer to an earlier try. */
const withAdded = (images: StoredImage[], added: StoredImage) => [...without(images, added), added];

/**
 * Changes a shop's `configure.screen`. Several pages and devices share it, so each write names only its own part,
 * and a list is changed as it is stored now.
 */
@Injectable({ providedIn: 'root' })
export class ScreenSettings {
  private readonly db = inject(Database);
  private readonly files = inject(FileStore);
  private readonly decoder = inject(PictureDecoder);

  /** Stores the defaults of whatever is missing, because the TVs expect every part. */
  complete(shopkey: string) {
    return this.change(shopkey, shop => {
      const screen = { ...shop.configure?.screen, ...screenConfigOf(shop) };
      return isEqual(screen, shop.configure?.screen) ? undefined : { 'configure.screen': screen };
    });
  }

  setVoice(shopkey: string, option: VoiceOption) {
    return this.db.update(shopPath(shopkey), { 'configure.screen.voice.option': option });
  }

  setMessage(shopkey: string, customerMessage: string) {
    return this.db.update(shopPath(shopkey), { 'configure.screen.voice.customerMessage': customerMessage });
  }

  /** The old file goes last: until then the TVs show it. */
  async setIcon(shopkey: string, file: File) {
    let old = NO_ICON;
    const icon = await this.onImageUpload(shopkey, 'WaitBoard/ShopIcon', file);
    await this.change(shopkey, shop => {
      old = screenConfigOf(shop).wait.icon;
      return { 'configure.screen.wait.icon': icon };
    });
    if (old.url !== icon.url) await this.deleteFile(old, shopkey).catch(error => console.warn('The old icon stays in the storage.', error));
  }

  async removeIcon(shopkey: string, icon: StoredImage) {
    await this.deleteFile(icon, shopkey);
    await this.change(shopkey, shop =>
      screenConfigOf(shop).wait.icon.url === icon.url ? { 'configure.screen.wait.icon': NO_ICON } : undefined,
    );
  }

  async addBanner(shopkey: string, file: File) {
    const banner = await this.onImageUpload(shopkey, 'WaitBoard/Banner', file);
    await this.change(shopkey, shop => shownBanners(withAdded(screenConfigOf(shop).wait.images, banner)));
  }

  /** The waitlist notes the banner in its copies too. `order` are the addresses of the banners as they were dragged there. */
  async addWaitlistBanner(shopkey: string, file: File, order: string[]) {
    const banner = await this.onImageUpload(shopkey, 'WaitBoard/Banner', file);
    await this.change(shopkey, shop => ({
      ...shownBanners(withAdded(inOrderOf(waitlistBannersOf(shop), order), banner)),
      ...waitlistCopies(shop, withAdded(bannerCopiesOf(shop), banner)),
    }));
  }

  /** From the waitlist's copies too, out of which it would otherwise come back. */
  async removeBanner(shopkey: string, banner: StoredImage, order: string[] = []) {
    await this.deleteFile(banner, shopkey);
    await this.change(shopkey, shop => ({
      ...shownBanners(without(inOrderOf(waitlistBannersOf(shop), order), banner)),
      ...waitlistCopies(shop, without(bannerCopiesOf(shop), banner)),
    }));
  }

  moveBanner(shopkey: string, banner: StoredImage, step: -1 | 1) {
    return this.change(shopkey, shop => {
      const { images } = screenConfigOf(shop).wait;
      const at = images.findIndex(({ url }) => url === banner.url);
      const neighbour = at < 0 ? undefined : images[at + step];
      return neighbour && shownBanners(images.with(at, neighbour).with(at + step, images[at]));
    });
  }

  changeSignage(shopkey: string, rule: (lists: SignageList[]) => SignageList[]) {
    return this.change(shopkey, shop => ({ 'configure.screen.digitalSignage': rule(screenConfigOf(shop).digitalSignage) }));
  }

  /** As it is: a TV has more pixels than the app's own pictures are cut to. */
  async onImageUpload(shopkey: string, folder: string, file: File): Promise<StoredImage> {
    const contentType = contentTypeOf(file);
    if (!contentType) throw new Error(`"${file.name}" is no picture for a TV.`);
    const base64 = (await this.decoder.read(file)).replace(/^data:[^,]*,/, '');
    const path = `${shopkey}/${folder}/${Date.now()}_${file.name}`;
    return { path, url: await this.files.put(path, base64, { contentType, cacheControl: 'public,max-age=1296000', shopkey }) };
  }

  async deleteFile({ path }: StoredImage, shopkey: string) {
    if (path) await this.files.deleteOwnedBy({ shopkey }, path);
  }

  /** Stores what `rule` makes of the shop as it is now, if anything. */
  private change(shopkey: string, rule: (shop: Shop) => Changes<Shop> | undefined) {
    let changes: Changes<Shop> | undefined;
    const changing = this.db.transaction(async transaction => {
      const shop = (await transaction.get(shopPath(shopkey))) ?? {};
      // A transaction whose answer was lost runs again on its own result.
      if (changes && isEqual(withChanges(shop, changes), shop)) return;
      changes = rule(shop);
      if (changes) transaction.update(shopPath(shopkey), changes);
    });
    return within(ANSWER_MS, changing);
  }
}
