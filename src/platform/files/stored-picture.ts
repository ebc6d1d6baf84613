import { environment } from '../environment';

/** Under the local cloud's own address, and in a hosted project's bucket. */
const folders = () => ['/v0/b/', `https://firebasestorage.googleapis.com/v0/b/${environment.servora.storageBucket}/o/`];

/**
 * The address of a picture that a stranger may have written, if it leads to a stored file. Those are photos; elsewhere, a drawing
 * of a few lines can keep the browser of whoever looks at it busy for ever.
 */
export const storedPicture = (address: unknown): string =>
  typeof address === 'string' && folders().some(folder => address.startsWith(folder)) ? address : '';
