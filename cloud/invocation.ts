// How a function is asked and how it answers over HTTP, in the local cloud and in a hosted project alike.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { denied, invalid } from './errors';
import { type CloudFunction, type Context, Page } from './functions/function';
import { type Exchange, sendJson } from './http';
import { holdsTrap, Input, queryOf } from './input';

/**
 * Functions are not called by what a page or a shop's notice shows, such as pictures and frames, or fetches ahead: its visitors' questions
 * could cost the platform money. A sign-in page has a tab of its own.
 */
function isPartOfPage({ headers }: IncomingMessage) {
  const mode = headers['sec-fetch-mode'];
  return mode === 'no-cors' || 'sec-purpose' in headers || (mode === 'navigate' && headers['sec-fetch-dest'] !== 'document');
}

/** Reads the input in the way the function is called. */
export async function prepare(
  { call, get, post }: CloudFunction,
  { request, url }: Pick<Exchange, 'request' | 'url'>,
  readBody: () => Promise<Record<string, unknown>>,
): Promise<(context: Context) => unknown> {
  if (isPartOfPage(request)) throw denied('This is no picture.');
  if (request.method === 'GET' && get) return context => get(queryOf(url), context);
  if (request.method === 'POST') {
    const body = new Input(await readBody());
    if (holdsTrap(body.values)) throw invalid('A field has a name that is reserved.');
    if (post) return context => post(body, context);
    const data = body.has('data') && call ? body.object('data') : new Input({});
    if (call) return async context => ({ result: (await call(data, context)) ?? null });
  }
  throw invalid(`This function does not take ${request.method} requests.`);
}

export function sendAnswer(response: ServerResponse, answer: unknown) {
  if (answer instanceof Page) response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(answer.html);
  else sendJson(response, answer ?? null);
}
