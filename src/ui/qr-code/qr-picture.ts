const MODULE_PX = 8;
/** A scanner needs four modules of white around the code. */
const MARGIN_PX = 4 * MODULE_PX;
const CAPTION_PX = 48;

/** The QR code of a text, black on a clear ground, as the address of an image. */
export async function qrPicture(text: string): Promise<string> {
  const { qrSvg } = await import('./encoder');
  const sized = qrSvg(text).replace(/viewBox="0 0 (\S+) (\S+)"/, '$& width="$1" height="$2"');
  return `data:image/svg+xml,${encodeURIComponent(sized)}`;
}

/** The code on white, under its caption, for printing. `name` is without an extension. */
export async function qrJpeg(text: string, name: string, caption = ''): Promise<File> {
  const code = Object.assign(new Image(), { src: await qrPicture(text) });
  await code.decode();
  const top = MARGIN_PX + (caption ? CAPTION_PX : 0);
  const size = { width: code.width + 2 * MARGIN_PX, height: top + code.height + MARGIN_PX };
  const canvas = Object.assign(document.createElement('canvas'), size);
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, size.width, size.height);
  pen.drawImage(code, MARGIN_PX, top);
  Object.assign(pen, { fillStyle: 'black', font: 'bold 32px sans-serif', textAlign: 'center' });
  pen.fillText(caption, size.width / 2, CAPTION_PX, code.width);
  const picture = await new Promise<Blob | null>(done => canvas.toBlob(done, 'image/jpeg', 0.9));
  if (!picture) throw new Error('The browser made no picture.');
  return new File([picture], `${name}.jpg`, { type: picture.type });
}
