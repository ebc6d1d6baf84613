// What a screen needs before it can open, read from the build. In a browser that cannot be told from what is fetched ahead.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import { projectFile } from '../../cloud/server';

const folder = projectFile('dist/browser');
const textOf = (file: string) => readFileSync(join(folder, file), 'utf8');

/** The files that define these components, with all that they import at once. */
function filesOf(selectors: string[]): Set<string> {
  const scripts = readdirSync(folder).filter(file => file.endsWith('.js'));
  const files = new Set(
    selectors.map(selector => {
      const file = scripts.find(script => new RegExp(`selectors:\\[\\[.${selector}.\\]\\]`).test(textOf(script)));
      if (!file) throw new Error(`The build has no component ${selector}.`);
      return file;
    }),
  );
  for (const file of files) for (const [, imported] of textOf(file).matchAll(/(?:from|import)\s*"\.\/([^"]+\.js)"/g)) files.add(imported);
  return files;
}

/** The compressed kB that a screen adds to those that were open before it. */
export function scriptAddedBy(screen: string, before: string[]): number {
  const known = filesOf(before);
  const added = [...filesOf([screen])].filter(file => !known.has(file));
  return added.reduce((sum, file) => sum + brotliCompressSync(textOf(file)).length / 1000, 0);
}
