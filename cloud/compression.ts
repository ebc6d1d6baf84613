import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

export type Encoding = 'br' | 'gzip';

const brotli = (bytes: Buffer, quality: number) =>
  promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } });

export const acceptsEncoding = (encoding: Encoding, header = '') =>
  new RegExp(`\\b${encoding}\\b(?!;\\s*q=0(\\.0*)?\\s*(,|$))`).test(header);

/** Browsers offer Brotli only to a secure address or to localhost; a tablet on the shop's network gets gzip. */
export const acceptedEncoding = (header = '') => (['br', 'gzip'] as const).find(encoding => acceptsEncoding(encoding, header));

/**
 * Compresses each content once, off the main thread. The best Brotli takes seconds, so the first visitor gets a quick one,
 * while the best is made in the background and kept in `folder` for all later visits and starts.
 */
export class Compressor {
  private readonly made = new Map<string, Promise<Buffer>>();
  private background = Promise.resolve();

  constructor(private readonly folder: string) {}

  compress(bytes: Buffer, hash: string, encoding: Encoding): Promise<Buffer> {
    const name = `${hash}.${encoding}`;
    const made = this.made.get(name) ?? (encoding === 'br' ? this.keptOrQuick(bytes, name) : promisify(gzip)(bytes, { level: 9 }));
    this.made.set(name, made);
    return made;
  }

  forgetAll() {
    this.made.clear();
  }

  /** Resolves when all that was asked for so far is at its smallest. */
  settled() {
    return this.background;
  }

  private async keptOrQuick(bytes: Buffer, name: string) {
    try {
      return await readFile(join(this.folder, name));
    } catch {
      // One at a time, since the same few threads read files and check passwords. If it cannot be kept, it is made again next time.
      this.background = this.background.then(() => this.improve(bytes, name)).catch(() => undefined);
      return brotli(bytes, 5);
    }
  }

  private async improve(bytes: Buffer, name: string) {
    const best = await brotli(bytes, constants.BROTLI_MAX_QUALITY);
    this.made.set(name, Promise.resolve(best));
    const draft = join(this.folder, randomUUID());
    await mkdir(this.folder, { recursive: true });
    await writeFile(draft, best, { flush: true });
    await rename(draft, join(this.folder, name));
  }
}
