// A guest who scans a code would fetch the app, then the shop page's script, then what that imports, each a round trip
// after the other. This lets the start page ask for all of it at once, at those addresses only. The page then runs no other scripts.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The beginning of an address, and the classes that are loaded before its page shows. */
const entrances = {
  '/': ['PreferencesWeb'],
  '/home': ['HomePageModule'],
  '/q/': ['ShopPageModule'],
  '/bk/': ['BookingPageModule'],
  '/home/list/shop/': ['ListPageModule', 'ShopPageModule'],
};

const MODULE = /<script src="([^"]+)" type="module"><\/script>/g;

export function addHeadStart(folder) {
  const names = readdirSync(folder).filter(name => /^chunk-.*\.js$/.test(name));
  const scripts = new Map(names.map(name => [name, readFileSync(join(folder, name), 'utf8')]));

  function chunkOf(className) {
    const exported = new RegExp(`export\\s*\\{[^}]*\\b${className}\\b`);
    const name = names.find(candidate => exported.test(scripts.get(candidate)));
    if (!name) throw new Error(`No built script exports ${className}.`);
    return name;
  }

  function withImports(classNames) {
    const needed = new Set(classNames.map(chunkOf));
    for (const name of needed)
      for (const [, imported] of scripts.get(name).matchAll(/(?:from|import)\s*["'`]\.\/(chunk-[\w-]+\.js)/g)) needed.add(imported);
    return [...needed];
  }

  const index = join(folder, 'index.html');
  const page = readFileSync(index, 'utf8');
  const app = [...page.matchAll(MODULE)].map(([, src]) => src);
  const lists = [['', app], ...Object.entries(entrances).map(([address, classNames]) => [address, withImports(classNames)])];
  const preload = `for (const [address, files] of ${JSON.stringify(lists)})
    if (location.pathname.replace(/^\\/$/, '/home').startsWith(address))
      for (const href of files) document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));`;
  const started = page
    // Before the style sheet, which a script behind it would wait for.
    .replace('<link rel="stylesheet"', sheet => `<script>${preload}</script>${sheet}`)
    // The build takes a name of the import map for a file.
    .replace('<link rel="modulepreload" href="re2js">', '');
  writeFileSync(index, withOwnScriptsOnly(started, app));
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
