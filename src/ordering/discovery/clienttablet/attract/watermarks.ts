import { Injectable, type Signal, signal } from '@angular/core';

/** Banners with the shop's picture stamped on them. Each is drawn once. */
@Injectable({ providedIn: 'root' })
export class Watermarks {
  private marked = new Map<string, Signal<string>>();

  /** The address of each banner: the plain picture until the stamped one is ready, and for good if that fails. Others are forgotten. */
  of(banners: string[], logo: string): Signal<string>[] {
    const before = this.marked;
    const entries = banners.map(banner => [banner + logo, before.get(banner + logo) ?? loadImages(banner, logo)] as const);
    this.marked = new Map(entries);
    return entries.map(([, address]) => address);
  }
}

function loadImages(banner: string, logo: string): Signal<string> {
  const address = signal(banner);
  addWatermark(banner, logo).then(address.set, error => console.warn('A banner stays without its watermark.', error));
  return address;
}

async function loadImage(src: string) {
  const image = Object.assign(new Image(), { crossOrigin: 'anonymous', src });
  await image.decode();
  return image;
}

/** The logo stands in the lower right corner, a fifth of the banner's width and half transparent. */
async function addWatermark(bannerUrl: string, logoUrl: string): Promise<string> {
  const [banner, logo] = await Promise.all([loadImage(bannerUrl), loadImage(logoUrl)]);
  const canvas = Object.assign(document.createElement('canvas'), { width: banner.width, height: banner.height });
  const width = banner.width / 5;
  const height = (logo.height * width) / logo.width;
  const pen = canvas.getContext('2d')!;
  pen.drawImage(banner, 0, 0);
  pen.globalAlpha = 0.5;
  pen.drawImage(logo, banner.width - width, banner.height - height, width, height);
  return canvas.toDataURL('image/png');
}
