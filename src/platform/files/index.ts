export { FileStore } from './file-store';
export { type DecodedPicture, PictureDecoder, type PictureSize } from './picture-decoder';
