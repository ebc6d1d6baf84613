// A guest who scans a code would fetch the app, then the shop page's script, then what that imports, each a round trip
// after the other. This lets the start page ask for all of it at once, at those addresses only.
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
  const main = [...page.matchAll(MODULE)].map(([, src]) => src);
  const lists = [['', main], ...Object.entries(entrances).map(([address, classNames]) => [address, withImports(classNames)])];
  const preload = `for (const [address, files] of ${JSON.stringify(lists)})
    if (location.pathname.replace(/^\\/$/, '/home').startsWith(address))
      for (const href of files) document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href }));`;
  const start = `for (const src of ${JSON.stringify(main)})
    document.body.append(Object.assign(document.createElement('script'), { src, type: 'module', async: false }));`;
  const started = page
    // Before the style sheet, which a script behind it would wait for.
    .replace('<link rel="stylesheet"', sheet => `<script>${preload}</script>${sheet}`)
    // The build takes a name of the import map for a file.
    .replace('<link rel="modulepreload" href="re2js">', '')
    .replace(MODULE, '')
    .replace('</body>', `<script>${start}</script></body>`);
  writeFileSync(index, started.replace('<title>', `<meta http-equiv="Content-Security-Policy" content="${policyOf(started)}" />$&`));
}

/**
 * Only the page's own scripts run, and what they load: a piece of page that somebody has got into a name or a setting runs nothing.
 * The last three words are for older browsers, and mean nothing to others.
 */
function policyOf(page) {
  const texts = [...page.matchAll(/<script[^>]*>([^]*?)<\/script>/g)].map(([, text]) => text);
  const hashes = texts.map(text => `'sha256-${createHash('sha256').update(text).digest('base64')}'`).join(' ');
  return `script-src 'strict-dynamic' ${hashes} 'unsafe-eval' https: http: 'unsafe-inline'; object-src 'none'; base-uri 'self'`;
}
