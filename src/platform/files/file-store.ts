import { Injectable } from '@angular/core';
import { Cloud } from '../cloud';
import { errorCode } from '../database/database';

/** Left alone, the SDK would try for ten minutes before it admits that there is no network. */
const PATIENCE_MS = 20_000;

function unlessMissing(error: unknown): undefined {
  if (errorCode(error) !== 'storage/object-not-found') throw error;
}

interface StoredFileFacts {
  contentType: string;
  cacheControl?: string;
  /** The shop whose members may remove the file, besides the person who stored it. */
  shopkey?: string | null;
}

/** Cloud file storage. Its part of the SDK is fetched on first use. */
@Injectable({ providedIn: 'root' })
export class FileStore {
  constructor(private readonly cloud: Cloud) {}

  /** Stores base64 text as a file and gives the address under which every device can fetch it. */
  async put(path: string, base64: string, { shopkey, ...headers }: StoredFileFacts): Promise<string> {
    const { sdk, file } = await this.open(path);
    const customMetadata = { uid: this.cloud.auth.currentUser?.uid ?? '', shopkey: shopkey ?? '' };
    await sdk.uploadString(file, base64, 'base64', { ...headers, customMetadata });
    const address = await sdk.getDownloadURL(file);
    if (!this.cloud.address) return address;
    // Each device knows the local cloud by another host name.
    const { pathname, search } = new URL(address);
    return pathname + search;
  }

  /** A file that is not there counts as deleted. */
  async delete(path: string): Promise<void> {
    const { sdk, file } = await this.open(path);
    await sdk.deleteObject(file).catch(unlessMissing);
  }

  /** For a path that somebody else may have written: it could be that of any file, and administrators may delete all. */
  async deleteOwnedBy(owner: { uid: string } | { shopkey: string }, path: string): Promise<void> {
    const { sdk, file } = await this.open(path);
    const facts = await sdk.getMetadata(file).catch(unlessMissing);
    const isTheirs = Object.entries(owner).every(([mark, value]) => facts?.customMetadata?.[mark] === value);
    if (isTheirs) await this.delete(path);
  }

  private async open(path: string) {
    const [sdk] = await Promise.all([import('firebase/storage'), this.cloud.auth.authStateReady()]);
    const storage = sdk.getStorage(this.cloud.app);
    const address = this.cloud.address;
    if (address) sdk.connectStorageEmulator(storage, address.host, address.port);
    // The SDK reaches a local cloud by plain HTTP only, which browsers refuse to a page that came by HTTPS.
    if (address?.ssl) Object.assign(storage, { _protocol: 'https' });
    storage.maxUploadRetryTime = storage.maxOperationRetryTime = PATIENCE_MS;
    return { sdk, file: sdk.ref(storage, path) };
  }
}
