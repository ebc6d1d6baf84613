import { expect, it } from 'vitest';
import type { DecodedPicture } from '#platform/files';
import { contentTypeOf, mainRendition, storagePaths } from './renditions';

it.each([
  { why: 'keeps a small file as it is', size: 100_000, type: 'image/png', perPixel: 1, passes: ['4000x3000 at 1'] },
  { why: 'shrinks a poster in a small file', width: 30_000, size: 100_000, type: 'image/png', perPixel: 0, passes: ['7000x700 at 1'] },
  { why: 'compresses a small bitmap without scaling it', size: 100_000, type: 'image/bmp', perPixel: 1, passes: ['4000x3000 at 0.8'] },
  { why: 'does not scale a file of exactly the limit', size: 512_000, type: 'image/jpeg', perPixel: 1, passes: ['4000x3000 at 0.8'] },
  {
    why: 'shrinks a photo until its text is short enough',
    size: 8e6,
    type: 'image/jpeg',
    perPixel: 0.5,
    passes: ['1500x1125 at 0.8', '1275x956 at 0.8', '1083x812 at 0.8'],
  },
  { why: 'gives up after nine passes', size: 8e6, type: 'image/png', perPixel: 9, passes: { length: 9, 8: '408x306 at 0.8' } },
])('the main rendition $why', ({ width = 4000, size, type, perPixel, passes }) => {
  const made: string[] = [];
  const encode: DecodedPicture['encode'] = ({ width, height }, _, quality) => {
    made.push(`${width}x${height} at ${quality}`);
    return 'x'.repeat(width * height * perPixel);
  };
  mainRendition({ width, height: 3000, encode }, type, size);
  expect(Array.isArray(passes) ? made : { length: made.length, 8: made[8] }).toEqual(passes);
});

it('takes the content type from a lower-case extension only', () =>
  expect(['a.png', 'a.b.gif', 'a.bmp', 'a.PNG', '.png', 'png'].map(contentTypeOf).join(' ').replaceAll('image/', '')).toBe(
    'png gif bmp jpeg jpeg jpeg',
  ));

it('puts the thumbnail beside the picture, whatever its name holds', () =>
  expect(storagePaths('menu', '$& pie.jpg', 17)).toEqual(['/menu/17$& pie.jpg', '/menu/17tb_$& pie.jpg']));
