import { isEqual, type Shop } from '#records';
import { inOrderOf, screenConfigOf, waitlistBannersOf } from '#records/screens';

/** What the setup has changed about the banners and not stored yet. */
export class BannerDraft {
  /** Their addresses; empty until one is dragged. */
  order: string[] = [];
  bannerCover?: boolean;

  clear() {
    this.order = [];
    this.bannerCover = undefined;
  }

  /** What to merge into the shop, as it is stored now, together with the other settings. */
  fieldsFor(shop: Shop | undefined): Pick<Shop, 'configure' | 'waitconfig'> {
    const images = inOrderOf(waitlistBannersOf(shop), this.order);
    const firstCopies = !shop?.waitconfig && { bannerpath: images.map(({ path }) => path), bannerurls: images.map(({ url }) => url) };
    return {
      ...(!isEqual(images, screenConfigOf(shop).wait.images) && { configure: { screen: { wait: { images } } } }),
      waitconfig: { ...firstCopies, ...(this.bannerCover !== undefined && { bannerCover: this.bannerCover }) },
    };
  }
}
