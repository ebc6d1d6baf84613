import { randomUUID } from 'node:crypto';
import { invalid, notFound } from '../errors';
import { parseObject } from '../http';
import { Input } from '../input';
import { Latest } from '../shares';
import type { Description } from './files';

/** Above what the rules allow for a picture, so that it is they who refuse one that is too large. */
export const MAX_UPLOAD_BYTES = 16 * 2 ** 20;
export const MAX_DESCRIPTION_BYTES = 2 ** 13;

export function checkFileName(name: string | null): string {
  if (!name || name.length > 1024 || /\p{Cc}/u.test(name) || name.split('/').some(segment => /^\.{0,2}$/.test(segment))) {
    throw invalid('That is not the name of a file.');
  }
  return name;
}

export function describe(name: string | null, json: Buffer): Description {
  if (json.length > MAX_DESCRIPTION_BYTES) throw invalid("The file's metadata are too large.");
  const input = new Input(parseObject(json.toString()));
  const header = (field: string) => {
    const value = input.optionalText(field, 200);
    if (value && !/^[ -~]+$/.test(value)) throw invalid(`"${field}" cannot stand in a header.`);
    return value;
  };
  const own = input.has('metadata') ? input.object('metadata') : undefined;
  return {
    name: checkFileName(name),
    contentType: header('contentType') ?? 'application/octet-stream',
    cacheControl: header('cacheControl'),
    metadata: own && Object.fromEntries(Object.keys(own.values).flatMap(key => (own.has(key) ? [[key, own.text(key)]] : []))),
  };
}

const boundaryOf = (contentType = '') => /boundary="?([^";\s]+)/.exec(contentType)?.[1];

/** The first part of an upload in one request, if that has arrived whole. */
export function metadataIn(body: Buffer, contentType?: string): Buffer | undefined {
  const start = body.indexOf('\r\n\r\n');
  const end = body.indexOf(`\r\n--${boundaryOf(contentType)}\r\n`, start);
  if (start >= 0 && end >= 0) return body.subarray(start + 4, end);
  if (body.length > 2 * MAX_DESCRIPTION_BYTES) throw notInTwoParts();
  return undefined;
}

/** The second part. The SDK ends the last boundary without a line end. */
export function contentIn(body: Buffer, contentType?: string): Buffer {
  const boundary = boundaryOf(contentType);
  const start = body.indexOf('\r\n\r\n', body.indexOf(`\r\n--${boundary}\r\n`, body.indexOf('\r\n\r\n')));
  const end = body.lastIndexOf(`\r\n--${boundary}--`);
  if (start < 0 || end < start + 4) throw notInTwoParts();
  return body.subarray(start + 4, end);
}

export const notInTwoParts = () => invalid('An upload has two parts: metadata, then content.');

interface OpenUpload {
  project: string;
  address: string;
  description: Description;
  /** As large as announced at the start. */
  content: Buffer;
  /** So much of it has arrived. */
  received: number;
  expiry: NodeJS.Timeout;
}

/** Of one address, and of all together, as one machine can have hundreds. Each takes as much memory as its picture is large. */
const MOST_OPEN_UPLOADS = { each: 8, all: 50 };
const ABANDONED_AFTER_MS = 15 * 60_000;

/** Large files that come in pieces. */
export class OpenUploads {
  private readonly open = new Map<string, OpenUpload>();
  private readonly latest = new Latest<string>(MOST_OPEN_UPLOADS.each, id => this.end(id), MOST_OPEN_UPLOADS.all);

  start(project: string, address: string, description: Description, size: number): string {
    if (!Number.isInteger(size) || size < 0 || size > MAX_UPLOAD_BYTES) throw invalid(`A file has at most ${MAX_UPLOAD_BYTES} bytes.`);
    const id = randomUUID();
    const expiry = setTimeout(() => this.end(id), ABANDONED_AFTER_MS).unref();
    this.open.set(id, { project, address, description, content: Buffer.alloc(size), received: 0, expiry });
    this.latest.add(address, id);
    return id;
  }

  get(project: string, id: string): OpenUpload {
    const upload = this.open.get(id);
    if (upload?.project !== project) throw notFound('There is no such upload.');
    return upload;
  }

  end(id: string) {
    const upload = this.open.get(id);
    if (!upload) return;
    clearTimeout(upload.expiry);
    this.latest.remove(upload.address, id);
    this.open.delete(id);
  }
}

/** A piece that comes again, because its answer was lost, takes the place of its first copy. */
export function addPiece(upload: OpenUpload, offset: number, piece: Buffer) {
  const fits = offset >= 0 && offset <= upload.received && offset + piece.length <= upload.content.length;
  if (!fits) throw invalid('This piece does not continue the upload.');
  upload.received = offset + piece.copy(upload.content, offset);
}
