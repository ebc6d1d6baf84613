export { FileStore } from './file-store';
export { type DecodedPicture, PictureDecoder, type Size } from './picture-decoder';
