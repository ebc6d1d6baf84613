// A guest who scans a code would fetch the app, then the shop page's script, then what that imports, each a round trip
// after the other. This lets the start page ask for all of it at once, at those addresses only. The page then runs no other scripts.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { BuiltScripts, joinScripts } from './built-scripts.mjs';

/** The beginning of an address, and the classes that are loaded before its page shows. */
const entrances = {
  '/': ['PreferencesWeb'],
  '/home': ['HomePageModule'],
  '/q/': ['ShopPageModule'],
  '/bk/': ['BookingPageModule'],
  '/home/list/shop/': ['ListPageModule', 'ShopPageModule'],
};

const MODULE = /<script src="([^"]+)" type="module"><\/script>/g;

export async function addHeadStart(folder) {
  const index = join(folder, 'index.html');
  const page = readFileSync(index, 'utf8');
  const [polyfills, built] = [...page.matchAll(MODULE)].map(([, src]) => src);
  const { main, app } = await joinScripts(folder, built);
  const scripts = new BuiltScripts(folder);
  const ofPages = Object.entries(entrances).map(([address, classNames]) => {
    const needed = classNames.flatMap(className => [...scripts.neededBy(className)]);
    return [address, [...new Set(needed)].filter(name => name !== main && name !== app)];
  });

  // The first script asks for a guest's menu as soon as it is there, so the others give it the line for so long.
  // Whoever loses the network meanwhile would be left with an empty page, which starts anew when the network is back.
  const preload = `const { href: startedAt } = location;
    const startAnew = () => {
      if (document.querySelector('#pages > .ion-page')) return;
      // The router has gone back from a page that it could not fetch.
      history.replaceState(null, '', startedAt);
      location.reload();
    };
    const awaitNetwork = () => addEventListener('online', startAnew);
    const ask = (files, onload) => {
      for (const href of files)
        document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href, onload, onerror: awaitNetwork }));
    };
    ask([${JSON.stringify(polyfills)}], () => ask([${JSON.stringify(app)}]));
    ask([${JSON.stringify(main)}], () => {
      for (const [address, files] of ${JSON.stringify(ofPages)})
        if (location.pathname.replace(/^\\/$/, '/home').startsWith(address)) ask(files);
    });`;
  const started = page
    // They name scripts as the build had split them.
    .replaceAll(/<link rel="modulepreload"[^>]*>/g, '')
    // Before the style sheet, which a script behind it would wait for.
    .replace('<link rel="stylesheet"', sheet => `<script>${preload}</script>${sheet}`);
  writeFileSync(index, withOwnScriptsOnly(started, [polyfills, main]));
}

/**
 * A piece of page that somebody has got into a name or a setting runs nothing: the browser runs only the scripts that stand in the
 * page now, which it knows by their hashes, and what scripts load. So the app, too, is loaded by a script.
 */
function withOwnScriptsOnly(page, app) {
  const load = `for (const src of ${JSON.stringify(app)})
    document.body.append(Object.assign(document.createElement('script'), { src, type: 'module', async: false }));`;
  const loading = page.replace(MODULE, '').replace('</body>', `<script>${load}</script></body>`);
  const texts = [...loading.matchAll(/<script[^>]*>([^]*?)<\/script>/g)].map(([, text]) => text);
  const hashes = texts.map(text => `'sha256-${createHash('sha256').update(text).digest('base64')}'`).join(' ');
  // The maps vendor's script makes functions and workers of texts.
  const policy = `script-src 'strict-dynamic' ${hashes} 'unsafe-eval'; worker-src blob:; object-src 'none'; base-uri 'self'`;
  return loading.replace('<title>', `<meta http-equiv="Content-Security-Policy" content="${policy}" />$&`);
}
