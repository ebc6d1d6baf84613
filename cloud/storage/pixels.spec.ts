/*
 * Feeds `pixelsOf` bare headers, cut off right behind the fields that hold the size, and expects
 * width times height for each format and zero for text or the first bytes of a picture.
 */
import { expect, it } from 'vitest';
import { pixelsOf } from './pixels';

/** As browsers write them for a picture of 801 × 703. */
it.each([
  ['PNG', '89504e470d0a1a0a0000000d4948445200000321000002bf0806'],
  ['GIF', '4749463839612103bf02f7'],
  ['BMP that begins at the top', '424d0000000000000000360000002800000021030000' + '41fdffff'],
  ['JPEG behind a profile with a frame of its own', 'ffd8ffe2000bffc0001108000100ffffc2001108' + '02bf032103012200'],
  ['WebP', '524946465e040000574542505650382052040000f080009d012a2103bf023e6d'],
  ['lossless WebP', '5249464654000000574542505650384c480000002f2083af100f30fff33ffff3'],
  ['extended WebP', '524946467e06000057454250565038580a00000030000000200300be02004943'],
])('reads the size of a %s', (_kind, header) => expect(pixelsOf(Buffer.from(header, 'hex'))).toBe(801 * 703));

// The signature of a PNG alone is filled up with zeros to 64 bytes, so it gives 0 × 0 instead of a
// read behind the end.
it.each(['', 'tea', '\xff\xd8', '\xff\xd8\xff\xff\xff\xe0', '\x89PNG'])('finds none in %j', text =>
  expect(pixelsOf(Buffer.from(text, 'latin1'))).toBe(0),
);
