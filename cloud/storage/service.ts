/*
 * Answers the HTTP requests for a project's files: download, metadata, deletion, and uploads in
 * one request or in pieces. `serve` checks the address and asks the switches, then picks a handler
 * by name, method and upload parameters. Both ways of uploading end in `store`, which asks the
 * rules once more with the real size, limits the pixels and counts the upload before `Files` keeps
 * anything. Between requests the pieces wait in the memory of one `StorageService`, so all of them
 * have to reach the same one.
 */
import type { IncomingMessage } from 'node:http';
import type { Switches } from '../control/switches';
import { CloudError, denied, invalid, notFound } from '../errors';
import { checkProjectId } from '../firestore/names';
import { callerAddress, countAnswer, decodePath, type Exchange, readBody, sendJson, type Service } from '../http';
import { Lines } from '../lines';
import type { FileRequest } from '../rules';
import { sendContent } from '../send-content';
import type { Description, Files, StoredFile } from './files';
import { MOST_PIXELS, pixelsOf } from './pixels';
import {
  addPiece,
  checkFileName,
  contentIn,
  describe,
  MAX_DESCRIPTION_BYTES,
  MAX_UPLOAD_BYTES,
  metadataIn,
  notInTwoParts,
  OpenUploads,
} from './upload';

/**
 * The second group is the name, still encoded: `/v0/b/shop/o/menu%2Fa.png` gives `shop` and
 * `menu%2Fa.png`. Without a name it is the address that uploads go to.
 */
const ADDRESS = /^\/v0\/b\/([^/]+)\/o(?:\/(.+))?$/;

/** Whether the rules let the sender of this request do that. */
export type FileAccess = (request: IncomingMessage, asked: FileRequest) => boolean;

/** Refuses an upload that is one too many. */
type CountUpload = (request: IncomingMessage, bucket: string, description: Description, size: number) => void;

/** A request to one project's files. Locally a bucket has the name of its project. */
interface BucketExchange extends Exchange {
  bucket: string;
}

/** File storage as the SDK speaks to it. */
export class StorageService implements Service {
  private readonly uploads = new OpenUploads();
  private readonly reading = new Lines();

  constructor(
    private readonly files: Files,
    private readonly may: FileAccess,
    private readonly countUpload: CountUpload,
    private readonly switches: Switches,
  ) {}

  matches(url: URL) {
    return ADDRESS.test(url.pathname);
  }

  async serve({ request, response, url }: Exchange) {
    const [, bucket, encodedName] = ADDRESS.exec(url.pathname) ?? [];
    const exchange = { request, response, url, bucket: checkProjectId(bucket) };
    // The name is checked after decoding, so an encoded `..` between slashes is refused like a
    // plain one.
    const name = encodedName && checkFileName(decodePath(encodedName));
    // Uploads have their name in the query instead of the path. The switches are asked before any
    // handler runs, so a refusal holds for reading, storing and deleting alike.
    if (await this.switches.pass(bucket, 'file', name || (url.searchParams.get('name') ?? ''))) throw denied();

    if (name && (request.method === 'GET' || request.method === 'HEAD')) return this.read(exchange, name);
    if (name && request.method === 'DELETE') return this.delete(exchange, name);
    if (name || request.method !== 'POST') throw new CloudError('UNIMPLEMENTED', 'Files can be stored, read and deleted, nothing else.');
    // This goes before the look at the command header, because the pieces of an open upload carry
    // that header too.
    const uploadId = url.searchParams.get('upload_id');
    if (uploadId) return this.continueUpload(exchange, uploadId);
    return request.headers['x-goog-upload-command'] === 'start' ? this.startUpload(exchange) : this.uploadAtOnce(exchange);
  }

  private async read(exchange: BucketExchange, name: string) {
    const { request, response, url, bucket } = exchange;
    const stored = this.files.get(bucket, name);
    const wantsBytes = url.searchParams.get('alt') === 'media';
    // The token opens the bytes, not the metadata. Without a stored file the left side is
    // undefined and a missing parameter is null, so these two do not match and the rules decide.
    const hasToken = wantsBytes && stored?.token === url.searchParams.get('token');
    // Refusal comes before the 404: whoever may not look gets the same answer whether or not the
    // file exists.
    if (!hasToken && !this.may(request, { method: 'get', bucket, name, stored })) throw denied();
    if (!stored) throw notFound('There is no such file.');
    if (!wantsBytes) return sendJson(response, metadataOf(bucket, stored));
    countAnswer(response, stored.size);
    // One after the other: what was asked for in the same moment would fill the memory before the oldest make room.
    const content = await this.reading.join(callerAddress(request), async () =>
      request.socket.destroyed ? undefined : this.files.read(stored),
    );
    // The socket closed while this read waited for its turn, so nobody is left to answer. An empty
    // file is still a Buffer and goes on.
    if (!content) return;
    sendContent(exchange, content, stored.blob, {
      'Content-Type': stored.contentType,
      'Cache-Control': stored.cacheControl ?? 'no-cache',
      // Files come from the app's own origin: there, nobody's picture is a page, and no SVG runs scripts.
      'Content-Disposition': 'attachment',
      'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
    });
  }

  private async delete({ request, response, bucket }: BucketExchange, name: string) {
    const stored = this.files.get(bucket, name);
    // Those who may look learn that it is gone, so that a screen can go on and drop its link to it.
    if (!this.may(request, { method: stored ? 'delete' : 'get', bucket, name, stored })) throw denied();
    if (!stored) throw notFound('There is no such file.');
    // `Files` keeps the size, type and metadata under the name, and `checkUpload` shows them to
    // the rules when somebody uploads there again.
    await this.files.delete(bucket, name);
    response.writeHead(204).end();
  }

  /** The metadata come first, so the rules are asked before the content is taken in. */
  private async uploadAtOnce(exchange: BucketExchange) {
    const { request, url } = exchange;
    const type = request.headers['content-type'];
    let description: Description | undefined;
    // The callback returns false until the metadata have arrived whole. The size of the content is
    // not known by then, so the rules are asked with 0, and `store` asks them again with the true
    // one.
    const body = await readBody(request, MAX_UPLOAD_BYTES, begun => {
      const json = metadataIn(begun, type);
      if (json) this.checkUpload(exchange, (description = describe(url.searchParams.get('name'), json)), 0);
      return !!json;
    });
    // It is still unset when the body ended before its first part was complete.
    if (!description) throw notInTwoParts();
    await this.store(exchange, description, contentIn(body, type));
  }

  private async startUpload(exchange: BucketExchange) {
    const { request, response, url, bucket } = exchange;
    const description = describe(url.searchParams.get('name'), await readBody(request, MAX_DESCRIPTION_BYTES));
    // A missing header gives NaN, which `uploads.start` does not accept.
    const size = Number(request.headers['x-goog-upload-header-content-length']);
    // The rules come before `start`, which sets aside a buffer of the whole announced size.
    this.checkUpload(exchange, description, size);
    // The name goes along so that `serve` can show it to the switches with each piece.
    const query = new URLSearchParams({
      name: description.name,
      upload_id: this.uploads.start(bucket, callerAddress(request), description, size),
    });
    const address = `http://${request.headers.host}${url.pathname}?${query}`;
    response.writeHead(200, { 'X-Goog-Upload-Status': 'active', 'X-Goog-Upload-URL': address }).end();
  }

  private async continueUpload(exchange: BucketExchange, id: string) {
    const { request, response, bucket } = exchange;
    const upload = this.uploads.get(bucket, id);
    // One request may carry several commands: with `upload, finalize` the last piece is added
    // first, then the upload is closed.
    const commands = String(request.headers['x-goog-upload-command']).split(/, */);
    if (commands.includes('upload'))
      addPiece(upload, Number(request.headers['x-goog-upload-offset']), await readBody(request, upload.content.length));
    // The upload ends before its size is compared, so a finalize that comes too early gives up the
    // buffer as well, and the client has to start anew. `upload` still holds the content for
    // `store`.
    if (commands.includes('cancel') || commands.includes('finalize')) this.uploads.end(id);
    if (commands.includes('finalize')) {
      // The buffer starts out as zeros. With 700,000 of 900,000 bytes received, the last 200,000
      // would be stored as zeros.
      if (upload.received !== upload.content.length) throw invalid('The upload ended before its announced size.');
      return this.store(exchange, upload.description, upload.content);
    }
    // Any other command, such as `query`, changes nothing and just learns how many bytes have
    // arrived, so that the client can go on from there.
    const status = commands.includes('cancel') ? 'cancelled' : 'active';
    response.writeHead(200, { 'X-Goog-Upload-Status': status, 'X-Goog-Upload-Size-Received': upload.received }).end();
  }

  private async store(exchange: BucketExchange, description: Description, bytes: Buffer) {
    const { response, bucket } = exchange;
    // Since an upload in pieces began, somebody else may have taken the name, so the earlier
    // answer of the rules is not enough.
    this.checkUpload(exchange, description, bytes.length);
    if (pixelsOf(bytes) > MOST_PIXELS) throw denied();
    // The description outlives the file.
    this.countUpload(exchange.request, bucket, description, bytes.length + JSON.stringify(description).length);
    // The checks above throw, so after a refusal the old file is still in place.
    const stored = await this.files.store(bucket, description, bytes);
    sendJson(response.setHeader('X-Goog-Upload-Status', 'final'), metadataOf(bucket, stored));
  }

  /**
   * The rules are asked for `create` even when a file is replaced. They see in `stored` whose it
   * is, or whose it was before it was deleted.
   */
  private checkUpload({ request, bucket }: BucketExchange, { name, contentType, metadata }: Description, size: number) {
    const stored = this.files.lastUnder(bucket, name);
    if (!this.may(request, { method: 'create', bucket, name, stored, incoming: { size, contentType, metadata } })) throw denied();
  }
}

function metadataOf(bucket: string, { name, contentType, cacheControl, metadata, size, md5Hash, timeCreated, token }: StoredFile) {
  // Metadata cannot be changed without a new upload, so both times are equal and the
  // metageneration stays 1. The generation is the time in milliseconds: one second after the start
  // of 1970 gives "1000".
  const version = { timeCreated, updated: timeCreated, generation: String(Date.parse(timeCreated)), metageneration: '1' };
  return { bucket, name, contentType, cacheControl, metadata, size: String(size), md5Hash, downloadTokens: token, ...version };
}
