/*
 * Serves the control page's files and its JSON API, whose addresses name a project, a panel and
 * perhaps an action. `serve` first checks who asks, then hands over to `answer`, lists the
 * projects and panels, or sends a file. `answer` reads a panel on GET and runs an action on POST.
 * A second service merely redirects to the page.
 */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { denied, notFound } from '../errors';
import { checkProjectId } from '../firestore/names';
import { type Exchange, isFromThisMachine, readJson, sendJson, type Service } from '../http';
import { Input } from '../input';
import type { LocalCloud } from '../server';
import { projects } from '../settings';
import { contentTypes } from '../web';
import { panels } from './panels';

const API = /^\/control\/api\/([^/]+)\/([^/]+)(?:\/([^/]+))?$/;
/**
 * Names hold only lower-case letters and hyphens before the extension, with `panels/` as the one
 * folder, so a path with `..` does not match.
 */
const PAGE_FILE = /^\/control\/((?:panels\/)?[a-z-]+\.(?:js|css))$/;
const FONT = '@fontsource-variable/figtree/files/figtree-latin-wght-normal.woff2';

/** Shown mails inherit this, so they load the app's pictures and nothing from other hosts. */
const policy = (appPort: number) =>
  `default-src 'self' data:; img-src data: localhost:${appPort} 127.0.0.1:${appPort}; script-src 'self'; style-src 'self' 'unsafe-inline'; frame-ancestors 'none'`;

const isControlAddress = (url: URL) => /^\/control(\/|$)/.test(url.pathname);

/**
 * Keys come from the address, so inherited names such as `constructor` must not pass for a panel
 * or an action.
 */
const own = <T>(record: Record<string, T> | undefined, key: string) => (record && Object.hasOwn(record, key) ? record[key] : undefined);

/** The control page and its API. It shows sign-in codes, so only this machine may open it, and no other page in its browser. */
export const controlService = (cloud: () => LocalCloud): Service => ({
  matches: isControlAddress,
  async serve(exchange) {
    const { request, response, url } = exchange;
    const { origin, host } = request.headers;
    // A request without `Origin`, such as opening the page itself, passes; one that has it must
    // name the same host and port that it was sent to.
    if (!isFromThisMachine(request) || (origin && origin !== `http://${host}`)) {
      throw denied('The control page opens only on the machine that runs the cloud, at "localhost".');
    }
    // Actions such as `clear` may return nothing; the page then still gets JSON, an empty object.
    if (API.test(url.pathname)) return sendJson(response, (await answer(cloud(), exchange)) ?? {});
    if (url.pathname === '/control/api') {
      return sendJson(response, { projects, panels: Object.keys(panels) });
    }
    const file = pageFile(url.pathname);
    const content = file && (await readFile(file).catch(() => undefined));
    if (!file || !content) throw notFound('There is no such file.');
    response
      .writeHead(200, { 'Content-Type': contentTypes[extname(file.pathname)], 'Content-Security-Policy': policy(cloud().port) })
      .end(content);
  },
});

/** On the cloud's own port `/control` only says where the page is. */
export const controlSignpost = (cloud: () => LocalCloud): Service => ({
  matches: isControlAddress,
  serve: ({ response }) => void response.writeHead(302, { Location: cloud().controlAddress, 'Cache-Control': 'no-store' }).end(),
});

async function answer(cloud: LocalCloud, { request, url }: Exchange) {
  const [, project, name, actionName] = API.exec(url.pathname) ?? [];
  const panel = own(panels, name);
  // GET on an address that names an action falls through to "not found", so that fetching alone
  // never runs one.
  if (panel && !actionName && request.method === 'GET') return panel.read(cloud, checkProjectId(project));
  const action = request.method === 'POST' && own(panel?.actions, actionName);
  if (!action) throw notFound('There is no such panel or action.');
  return action(cloud, checkProjectId(project), new Input(await readJson(request)));
}

function pageFile(path: string) {
  if (path === '/control/font.woff2') return new URL(`../../node_modules/${FONT}`, import.meta.url);
  // The captured part keeps the folder: `/control/panels/tvs.js` gives `panels/tvs.js`, which is
  // looked up in `page/` beside this module.
  const name = /^\/control\/?$/.test(path) ? 'index.html' : PAGE_FILE.exec(path)?.[1];
  return name ? new URL(`page/${name}`, import.meta.url) : undefined;
}
