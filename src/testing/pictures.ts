import type { Provider } from '@angular/core';
import { PictureDecoder } from '#platform/files';

/** A picked file whose "picture" is its own name. One called "broken…" cannot be decoded. */
export const pictureFile = (name: string) => new File([name], name);

/** A file input with one file that is stored as it is. */
export const picked = (name: string) => ({ files: [new File([btoa('picture')], name)], value: name });

const decoder: PictureDecoder = {
  read: file => file.text(),
  async decode(name) {
    if (name.startsWith('broken')) throw new Error('The picture cannot be decoded.');
    return { width: 800, height: 600, encode: ({ width, height }) => btoa(`${name} ${width}x${height}`) };
  },
};

/** Node has no canvas: a rendition here is a text that names its picture and size, such as "a.jpg 180x135". */
export const pretendedPictures = (): Provider => ({ provide: PictureDecoder, useValue: decoder });
