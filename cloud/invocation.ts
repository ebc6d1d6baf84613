// How a function is asked and how it answers over HTTP, in the local cloud and in a hosted project alike.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { denied, invalid } from './errors';
import { type CloudFunction, type Context, Page } from './functions/function';
import { type Exchange, sendJson } from './http';
import { holdsTrap, Input, queryOf } from './input';

/**
 * Functions are not called by what a page or a shop's notice shows, such as pictures and frames, or fetches ahead, nor by windows that it opens:
 * its visitors' questions could cost the platform money. Only what is a page itself is opened in a tab of its own.
 */
function isByPage({ headers }: IncomingMessage, { isPage }: CloudFunction) {
  const mode = headers['sec-fetch-mode'];
  const isOpened = isPage && headers['sec-fetch-dest'] === 'document';
  return mode === 'no-cors' || 'sec-purpose' in headers || (mode === 'navigate' && !isOpened);
}

/** Reads the input in the way the function is called. */
export async function prepare(
  asked: CloudFunction,
  { request, url }: Pick<Exchange, 'request' | 'url'>,
  readBody: () => Promise<Record<string, unknown>>,
): Promise<(context: Context) => unknown> {
  const { call, get, post } = asked;
  if (isByPage(request, asked)) throw denied('This is neither a picture nor a page.');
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
