import { Injectable } from '@angular/core';

export interface PictureSize {
  width: number;
  height: number;
}

export interface DecodedPicture extends PictureSize {
  /** Base64 text of the picture drawn at that size. A type that cannot be encoded here comes out as PNG. */
  encode(size: PictureSize, contentType: string, quality: number): string;
}

/** The browser's image decoders and encoders. */
@Injectable({ providedIn: 'root' })
export class PictureDecoder {
  /** The file as a data address. */
  read(file: Blob): Promise<string> {
    return new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(file);
    });
  }

  async decode(dataAddress: string): Promise<DecodedPicture> {
    const image = new Image();
    image.src = dataAddress;
    await image.decode();
    return { width: image.naturalWidth, height: image.naturalHeight, encode: (...how) => encode(image, ...how) };
  }
}

function encode(image: HTMLImageElement, { width, height }: PictureSize, contentType: string, quality: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This device cannot draw the picture.');
  if (contentType === 'image/jpeg') {
    // What is transparent would turn black.
    context.fillStyle = 'white';
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, width, height);
  const base64 = canvas.toDataURL(contentType, quality).split(',')[1];
  if (!base64) throw new Error('The picture is too large for this device.');
  return base64;
}
