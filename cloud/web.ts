import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { rich } from '#records/markup';
import { acceptedEncoding, Compressor } from './compression';
import { CloudError, notFound } from './errors';
import { decodePath, type Exchange, type Service } from './http';
import { sendContent } from './send-content';

export const contentTypes: Record<string, string | undefined> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};

const INDEX = '/index.html';
/** The build puts a hash of the content into these names. */
const HASHED_NAME = /^\/(media\/)?([^/]+-[A-Z0-9]{8}\.\w+|chunk-[\w-]{8}\.js)$/;
/** A step out of the folder, a hidden file, or a character that some file system takes for more than a letter. */
const OFF_LIMITS = /\/\.(?!well-known\/)|[\\:]/;

interface BuiltFile {
  path: string;
  /** Changes when a new build replaces the file. */
  stamp: string;
  bytes: Buffer;
  hash: string;
}

/** Serves the built app: its files, and its start page at every other address. */
export class WebApp implements Service {
  readonly compressor: Compressor;
  private readonly files = new Map<string, BuiltFile>();

  /** `cardVendors` goes into the start page, where the app reads it. */
  constructor(
    private readonly root: string,
    private readonly cardVendors: object = {},
  ) {
    this.compressor = new Compressor(join(root, '.compressed'));
  }

  matches() {
    return true;
  }

  async serve(exchange: Exchange) {
    const { request, url } = exchange;
    if (request.method !== 'GET' && request.method !== 'HEAD') throw notFound('There is nothing at this address.');
    const { path, bytes, hash } = await this.fileFor(decodePath(url.pathname));
    const type = contentTypes[extname(path)] ?? 'application/octet-stream';
    const compressible = /^text|json|svg/.test(type) && !request.headers.range;
    const encoding = compressible ? acceptedEncoding(request.headers['accept-encoding']) : undefined;
    const content = encoding ? await this.compressor.compress(bytes, hash, encoding) : bytes;
    sendContent(exchange, content, `${hash}-${encoding ?? 'plain'}`, {
      'Content-Type': type,
      'Cache-Control': HASHED_NAME.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      Vary: 'Origin, Accept-Encoding',
      // A page that has opened the app could put its own sign-in page into the app's tab. Windows of wallets must be able to answer the app.
      'Cross-Origin-Opener-Policy': 'same-origin-allow-popups',
      'Content-Security-Policy': "frame-ancestors 'self'",
      ...(encoding && { 'Content-Encoding': encoding }),
    });
  }

  /** Makes the scripts and styles of the start page as small as they get: seconds after a new build, no time otherwise. */
  async warmUp() {
    const index = await this.read(INDEX);
    const names = new Set(index?.bytes.toString().match(/[\w-]+\.(js|css)\b/g));
    // All at once: one by one, their hundreds of steps would each wait for a few of the triggers that a start repeats.
    await Promise.all(
      [...names].map(async name => {
        const file = await this.read(`/${name}`);
        if (file) await this.compressor.compress(file.bytes, file.hash, 'br');
      }),
    );
    await this.compressor.settled();
  }

  private async fileFor(path: string) {
    const file = OFF_LIMITS.test(path) ? undefined : await this.read(path);
    if (file) return file;
    // A page in place of a missing script or picture would only hide that it is missing.
    if (contentTypes[extname(path)]) throw notFound('There is no such file.');
    const index = await this.read(INDEX);
    if (!index) throw new CloudError('UNAVAILABLE', 'The app is not built yet: run "npm run build".');
    return index;
  }

  private async read(path: string): Promise<BuiltFile | undefined> {
    const found = await stat(join(this.root, path)).catch(() => undefined);
    if (!found?.isFile()) return undefined;
    // Keyed by the plain form, so that odd spellings of one path do not fill the memory.
    const key = join(this.root, path).toLowerCase();
    const stamp = `${found.ino}/${found.mtimeMs}/${found.size}`;
    const known = this.files.get(key);
    if (known?.stamp === stamp) return known;
    if (known && path === INDEX) this.forgetOldBuild();

    const stored = await readFile(join(this.root, path));
    const bytes = path === INDEX ? this.withVendors(stored) : stored;
    const file = { path, stamp, bytes, hash: createHash('sha256').update(bytes).digest('hex').slice(0, 24) };
    this.files.set(key, file);
    return file;
  }

  private withVendors(page: Buffer) {
    if (!Object.keys(this.cardVendors).length) return page;
    const { html } = rich`<meta name="card-vendors" content="${JSON.stringify(this.cardVendors)}" />`;
    return Buffer.from(page.toString().replace('</head>', () => `${html}</head>`));
  }

  private forgetOldBuild() {
    this.files.clear();
    this.compressor.forgetAll();
  }
}
