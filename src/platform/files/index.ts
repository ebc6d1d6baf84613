export { FileStore } from './file-store';
export { type DecodedPicture, PictureDecoder, type PictureSize } from './picture-decoder';
export { storedPicture } from './stored-picture';
