// Loaded with import(). By naming these two, the build leaves out the library's other symbologies.
import { drawingSVG, qrcode, type RenderOptions } from 'bwip-js/generic';

/** Eight pixels to a module, without a margin. The highest error correction lets a worn or stained code still be read. */
export const qrSvg = (text: string) => qrcode({ bcid: 'qrcode', text, scale: 4, eclevel: 'H' } as RenderOptions, drawingSVG());
