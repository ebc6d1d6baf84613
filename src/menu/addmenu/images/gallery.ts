import { type ImagePair, isEqual, type MenuItem, type Pictured } from '#records';

export type ImageFields = Pick<MenuItem, 'img' | 'imgthumb' | 'imglist' | 'imgthumblist'>;

/** Files in one upload, and the length of the list from which no further upload starts. */
export const MOST_IMAGES = 5;

/** The item's pictures, each with its thumbnail. Without a list, the featured one may stand alone. */
export function galleryOf({ img, imgthumb, imglist, imgthumblist }: ImageFields): ImagePair[] {
  if (imglist?.length) return imglist.map((image, at) => ({ img: image, imgthumb: imgthumblist?.[at] ?? { url: image.url } }));
  return img ? [{ img, imgthumb: imgthumb ?? { url: img.url } }] : [];
}

/** The first picture is the featured one. */
export const fieldsOf = (gallery: readonly ImagePair[]): ImageFields => ({
  ...featured(gallery[0]),
  imglist: gallery.map(({ img }) => img),
  imgthumblist: gallery.map(({ imgthumb }) => imgthumb),
});

export const featured = ({ img = null, imgthumb = null }: Pictured = {}): Pictured => ({ img, imgthumb });

/** `own`, less what another device has deleted since `opened` and with what it has added. */
export function withOthersPictures(own: ImageFields, opened: ImageFields, stored: ImageFields): ImageFields {
  if (!own.imglist || isEqual(galleryOf(opened), galleryOf(stored))) return own;
  const isIn = (fields: ImageFields, { img }: ImagePair) => galleryOf(fields).some(other => other.img.url === img.url);
  const kept = galleryOf(own).filter(picture => isIn(stored, picture) || !isIn(opened, picture));
  return fieldsOf([...kept, ...galleryOf(stored).filter(picture => !isIn(opened, picture) && !isIn(own, picture))]);
}
