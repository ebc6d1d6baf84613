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

const ANSWER_MS = 15_000;
const CONTENT_TYPES = new Map([
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['png', 'image/png'],
]);

export const extensionOf = ({ name }: File) => (name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : undefined);

/** Nothing for a file that the TVs do not take; "photo.JPG" is one. */
export const contentTypeOf = (file: File) => CONTENT_TYPES.get(extensionOf(file) ?? '');

/** The waitlist's two lists. A shop whose waitlist is not set up gets none: they would make it look set up. */
const asCopies = (shop: Shop, copies: StoredImage[]): Changes<Shop> =>
  shop.waitconfig ? { 'waitconfig.bannerpath': copies.map(({ path }) => path), 'waitconfig.bannerurls': copies.map(({ url }) => url) } : {};

/** For a change that would add up: a transaction whose answer was lost runs again on its own result. */
function onlyOnce<T>(rule: (list: T[]) => T[]) {
  let changed: T[] | undefined;
  return (list: T[]) => (isEqual(list, changed) ? list : (changed = rule(list)));
}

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
    if (old.url !== icon.url) await this.deleteFile(old).catch(error => console.warn('The old icon stays in the storage.', error));
  }

  async removeIcon(shopkey: string, icon: StoredImage) {
    await this.deleteFile(icon);
    await this.change(shopkey, shop =>
      screenConfigOf(shop).wait.icon.url === icon.url ? { 'configure.screen.wait.icon': NO_ICON } : undefined,
    );
  }

  /** With `waitlistOrder` (addresses), it is the waitlist's: noted in its copies too, and the banners are put into that order. */
  async addBanner(shopkey: string, file: File, waitlistOrder?: string[]) {
    const banner = await this.onImageUpload(shopkey, 'WaitBoard/Banner', file);
    // A transaction whose answer was lost runs again on its own result.
    const withIt = (images: StoredImage[]) => [...images.filter(({ url }) => url !== banner.url), banner];
    await this.change(shopkey, shop =>
      waitlistOrder
        ? {
            'configure.screen.wait.images': withIt(inOrderOf(waitlistBannersOf(shop), waitlistOrder)),
            ...asCopies(shop, withIt(bannerCopiesOf(shop))),
          }
        : { 'configure.screen.wait.images': withIt(screenConfigOf(shop).wait.images) },
    );
  }

  /** From the waitlist's copies too, out of which it would otherwise come back. */
  async removeBanner(shopkey: string, banner: StoredImage, order: string[] = []) {
    const withoutIt = (images: StoredImage[]) => images.filter(({ url }) => url !== banner.url);
    await this.deleteFile(banner);
    await this.change(shopkey, shop => ({
      'configure.screen.wait.images': withoutIt(inOrderOf(waitlistBannersOf(shop), order)),
      ...asCopies(shop, withoutIt(bannerCopiesOf(shop))),
    }));
  }

  moveBanner(shopkey: string, banner: StoredImage, step: -1 | 1) {
    const moved = onlyOnce((images: StoredImage[]) => {
      const at = images.findIndex(({ url }) => url === banner.url);
      return at < 0 || !images[at + step] ? images : images.with(at, images[at + step]).with(at + step, images[at]);
    });
    return this.change(shopkey, shop => ({ 'configure.screen.wait.images': moved(screenConfigOf(shop).wait.images) }));
  }

  changeSignage(shopkey: string, rule: (lists: SignageList[]) => SignageList[]) {
    const changed = onlyOnce(rule);
    return this.change(shopkey, shop => ({ 'configure.screen.digitalSignage': changed(screenConfigOf(shop).digitalSignage) }));
  }

  /** As it is: a TV has more pixels than the app's own pictures are cut to. */
  async onImageUpload(shopkey: string, folder: string, file: File): Promise<StoredImage> {
    const contentType = contentTypeOf(file);
    if (!contentType) throw new Error(`"${file.name}" is no picture for a TV.`);
    const base64 = (await this.decoder.read(file)).replace(/^data:[^,]*,/, '');
    const path = `${shopkey}/${folder}/${Date.now()}_${file.name}`;
    return { path, url: await this.files.put(path, base64, { contentType, cacheControl: 'public,max-age=1296000', shopkey }) };
  }

  async deleteFile({ path }: StoredImage) {
    if (path) await this.files.delete(path);
  }

  private change(shopkey: string, rule: (shop: Shop) => Changes<Shop> | undefined) {
    const changing = this.db.transaction(async transaction => {
      const changes = rule((await transaction.get(shopPath(shopkey))) ?? {});
      if (changes) transaction.update(shopPath(shopkey), changes);
    });
    return within(ANSWER_MS, changing);
  }
}
