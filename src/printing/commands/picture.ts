import dither from 'canvas-dither';

/** Red, green, blue and opacity of each dot. The width is a multiple of 8. */
export interface Picture {
  width: number;
  height: number;
  data: Uint8ClampedArray;
}

const LOAD_LIMIT_MS = 3000;

/** The picture at its printed size; undefined when it cannot be had, since a slip is worth more than its decoration. */
export async function loadPicture(path: string, width: number, height: number): Promise<Picture | undefined> {
  try {
    const response = await fetch(path, { signal: AbortSignal.timeout(LOAD_LIMIT_MS) });
    const bitmap = await createImageBitmap(await response.blob());
    const canvas = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
    canvas.drawImage(bitmap, 0, 0, width, height);
    return canvas.getImageData(0, 0, width, height);
  } catch (error) {
    console.warn(`Printing without "${path}".`, error);
    return undefined;
  }
}

/** One bit a dot, set where it is black. */
export function rasterOf({ width, height, data }: Picture): Uint8Array {
  const dots = dither.atkinson({ width, height, data: data.slice() }).data;
  const raster = new Uint8Array((width * height) / 8);
  for (let dot = 0; dot < width * height; dot++) if (dots[dot * 4] === 0) raster[dot >> 3] |= 0x80 >> (dot & 7);
  return raster;
}
