import type { DecodedPicture, PictureSize } from '#platform/files';

/** Bytes of a file, and characters of the base64 text that shrinking aims at. */
const LARGE = 512_000;
const LONGEST_EDGE = 1500;
/** Of a small file, which may hold a drawing for a poster. The cloud takes 50 million pixels. */
const LONGEST_EDGE_STORED = 7000;
const SHRINK_STEP = 0.85;
const SMALLEST_SCALE = 0.3;
const THUMBNAIL_EDGE = 180;

export function contentTypeOf(fileName: string): string {
  const extension = /.\.(png|gif|bmp)$/.exec(fileName)?.[1];
  return `image/${extension ?? 'jpeg'}`;
}

export function storagePaths(folder: string, fileName: string, now: number): [main: string, thumbnail: string] {
  const main = `/${folder}/${now}${fileName}`;
  return [main, main.replace(fileName, name => `tb_${name}`)];
}

/** The picture as base64 text, scaled down into a square box if one is given. */
function generateFromImage(picture: DecodedPicture, box: number | undefined, contentType: string, quality: number) {
  return picture.encode(fitInto(picture, box ?? Infinity), contentType, quality);
}

function fitInto({ width, height }: PictureSize, box: number): PictureSize {
  const longest = Math.max(width, height);
  const scaled = (edge: number) => (longest > box ? Math.max(1, Math.floor((edge * box) / longest)) : edge);
  return { width: scaled(width), height: scaled(height) };
}

export function mainRendition(picture: DecodedPicture, contentType: string, fileSize: number): string {
  return contentType !== 'image/bmp' && fileSize < LARGE
    ? createThumbnailOri(picture, contentType)
    : loop_createThumbnail(picture, contentType, fileSize);
}

export const createThumbnailSmall = (picture: DecodedPicture, contentType: string) =>
  generateFromImage(picture, THUMBNAIL_EDGE, contentType, 0.6);

const createThumbnailOri = (picture: DecodedPicture, contentType: string) =>
  generateFromImage(picture, LONGEST_EDGE_STORED, contentType, 1);

const custom_createThumbnail = (picture: DecodedPicture, contentType: string, box?: number) =>
  generateFromImage(picture, box, contentType, 0.8);

function loop_createThumbnail(picture: DecodedPicture, contentType: string, fileSize: number): string {
  // Only a large file is scaled; for any other, every pass would give the same text.
  if (fileSize <= LARGE) return custom_createThumbnail(picture, contentType);
  for (let scale = 1; ; scale *= SHRINK_STEP) {
    const text = custom_createThumbnail(picture, contentType, LONGEST_EDGE * scale);
    if (scale <= SMALLEST_SCALE || text.length <= LARGE) return text;
  }
}
