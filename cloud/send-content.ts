/*
 * Answers with 304, 200, 416 or 206, and the first case that fits ends the exchange.
 */
import type { OutgoingHttpHeaders } from 'node:http';
import type { Exchange } from './http';

/** Sends a file's bytes: none if the browser has this version, a part if it asks for one (as players of sound do). */
export function sendContent({ request, response }: Exchange, bytes: Buffer, version: string, described: OutgoingHttpHeaders) {
  const headers = { ...described, ETag: `"${version}"`, 'Accept-Ranges': 'bytes', 'X-Content-Type-Options': 'nosniff' };
  if (request.headers['if-none-match'] === headers.ETag) return void response.writeHead(304, headers).end();

  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? [];
  // Parts of two versions must not be joined, so a browser that holds another one gets everything.
  const resumesOtherVersion = (request.headers['if-range'] ?? headers.ETag) !== headers.ETag;
  if ((!from && !to) || resumesOtherVersion) return void response.writeHead(200, { ...headers, 'Content-Length': bytes.length }).end(bytes);

  // Without a start, the number counts from the end: `bytes=-500` of 2000 bytes starts at 1500.
  const start = from ? Number(from) : Math.max(0, bytes.length - Number(to));
  // The header's end is inclusive and that of `subarray` is not: `bytes=0-99` needs 100.
  const part = bytes.subarray(start, from && to ? Number(to) + 1 : undefined);
  if (!part.length) return void response.writeHead(416, { 'Content-Range': `bytes */${bytes.length}` }).end();
  const range = `bytes ${start}-${start + part.length - 1}/${bytes.length}`;
  response.writeHead(206, { ...headers, 'Content-Length': part.length, 'Content-Range': range }).end(part);
}
