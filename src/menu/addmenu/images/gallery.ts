import { type ImagePair, isEqual, type MenuItem, type Pictured } from '#records';

export type ImageFields = Pick<MenuItem, 'img' | 'imgthumb' | 'imglist' | 'imgthumblist'>;

/** Files in one upload, and the length of the list from which no further upload starts. */
export const MOST_IMAGES = 5;

/** The item's list of pictures, each with its thumbnail. */
export const galleryOf = ({ imglist, imgthumblist }: ImageFields): ImagePair[] =>
  (imglist ?? []).map((img, at) => ({ img, imgthumb: imgthumblist?.[at] ?? { url: img.url } }));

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
  const isIn = (fields: ImageFields, { img }: ImagePair) => !!fields.imglist?.some(({ url }) => url === img.url);
  const kept = galleryOf(own).filter(picture => isIn(stored, picture) || !isIn(opened, picture));
  return fieldsOf([...kept, ...galleryOf(stored).filter(picture => !isIn(opened, picture) && !isIn(own, picture))]);
}
