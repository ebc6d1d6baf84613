/** Of any camera, after the app has made its photo smaller. A browser that draws 500 million pixels stands still for a minute. */
export const MOST_PIXELS = 50_000_000;

/** How large a picture is once it is drawn, by its own header: a file of 60 kB can hold 500 million pixels. Zero for what is no picture. */
export function pixelsOf(file: Buffer): number {
  // Nothing can be read behind the end of a file that was cut off.
  const header = file.length < 64 ? Buffer.concat([file], 64) : file;
  const kind = header.toString('latin1', 0, 16);
  if (kind.startsWith('\x89PNG')) return header.readUInt32BE(16) * header.readUInt32BE(20);
  if (kind.startsWith('GIF8')) return header.readUInt16LE(6) * header.readUInt16LE(8);
  if (kind.startsWith('BM')) return Math.abs(header.readInt32LE(18) * header.readInt32LE(22));
  if (kind.startsWith('\xff\xd8')) return pixelsOfJpeg(header);
  if (kind.endsWith('WEBPVP8X')) return (header.readUIntLE(24, 3) + 1) * (header.readUIntLE(27, 3) + 1);
  if (kind.endsWith('WEBPVP8L')) return ((header.readUInt16LE(21) & 0x3fff) + 1) * (((header.readUInt32LE(21) >> 14) & 0x3fff) + 1);
  if (kind.endsWith('WEBPVP8 ')) return (header.readUInt16LE(26) & 0x3fff) * (header.readUInt16LE(28) & 0x3fff);
  // Browsers go by the content, and draw this kind under any other's name. The app stores none.
  return kind.startsWith('ftyp', 4) ? Infinity : 0;
}

/** Far more than a photo with a profile and previews has. A file of ten megabytes could be made of millions. */
const MOST_SEGMENTS = 2000;

/** The size stands in the segment that begins a frame, behind others of any length. */
function pixelsOfJpeg(file: Buffer): number {
  let at = 2;
  for (let passed = 0; passed < MOST_SEGMENTS; passed++) {
    at = file.indexOf(0xff, at);
    if (at < 0 || at + 9 > file.length) return 0;
    const marker = file[at + 1];
    const beginsFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (beginsFrame) return file.readUInt16BE(at + 5) * file.readUInt16BE(at + 7);
    // Fillers, and markers without a length.
    const isBare = marker === 0xff || marker <= 1 || (marker >= 0xd0 && marker <= 0xd8);
    at += isBare ? 1 : 2 + file.readUInt16BE(at + 2);
  }
  return Infinity;
}
