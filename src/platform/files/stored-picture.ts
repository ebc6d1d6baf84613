import { environment } from '../environment';

/** Under the local cloud's own address, and in a hosted project's bucket. */
const folders = () => ['/v0/b/', `https://firebasestorage.googleapis.com/v0/b/${environment.servora.storageBucket}/o/`];

/** The address of a picture, if it leads to a stored photo. A stranger may have written it, and a drawing from elsewhere can stall a browser. */
export const storedPicture = (address: unknown): string =>
  typeof address === 'string' && folders().some(folder => address.startsWith(folder)) ? address : '';
