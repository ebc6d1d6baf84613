// Keeps the borders between subsystems and layers: node tools/imports.mjs
import { readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { filesIn, isTestCode, root } from './ready.mjs';

const sources = [...filesIn('src'), ...filesIn('cloud')].filter(file => file.endsWith('.ts'));

/** The outermost folders with an index. An index further in is one more door to the same subsystem. */
const subsystems = sources
  .filter(file => file.startsWith('src/') && file.endsWith('/index.ts'))
  .map(file => posix.dirname(file) + '/')
  .sort((a, b) => a.length - b.length);
const homeOf = path => (path.startsWith('cloud/') ? 'cloud/' : subsystems.find(folder => path.startsWith(folder)));

/** What functions use beside their own folder. They also run in a hosted project, where there is nothing else of the local cloud. */
const sharedWithFunctions = ['cloud/caller', 'cloud/errors', 'cloud/input', 'cloud/settings'];
const isPortable = path => path.startsWith('cloud/functions/') || sharedWithFunctions.includes(path.replace(/\.ts$/, ''));

/** What is wrong with one import, if anything. */
function fault(file, name, { lazy, typeOnly }) {
  if (name.startsWith('.')) {
    const target = posix.join(posix.dirname(file), name) + '/';
    const routing = /routes\.ts$|routing\.module\.ts$|\.module\.ts$/.test(file) && lazy;
    const testCloud = isTestCode(file) && target.startsWith('cloud/');
    if (homeOf(file) && homeOf(target) !== homeOf(file) && !routing && !testCloud && !name.endsWith('.json'))
      return "leaves the subsystem; import it by its name ('#…')";
    if (!lazy && !typeOnly && file.endsWith('/index.ts') && name.endsWith('.page'))
      return 'must be loaded with import(), or every importer carries the page';
  }
  if (isTestCode(file) || file.endsWith('testing.ts')) return undefined;
  if (isPortable(file) && name.startsWith('.') && !isPortable(posix.join(posix.dirname(file), name)))
    return 'is part of the local cloud; a function knows only its context';
  if (isPortable(file) && /^(libsql|ws|node:(fs|timers))/.test(name)) return 'is not for functions, which keep no files and set no timers';
  if (name.startsWith('#testing')) return 'is for tests only';
  if (file.startsWith('cloud/') && name.startsWith('#') && name !== '#records' && !name.startsWith('#records/'))
    return 'is part of the app; the cloud shares only #records with it';
  if (file.startsWith('src/records/') && !name.startsWith('.') && !name.startsWith('#records') && name !== 'geofire-common')
    return 'has no place among records and their rules';
  if (file.startsWith('src/') && name.startsWith('firebase/') && !file.startsWith('src/platform/')) return 'is reached through #platform';
  return undefined;
}

/** The files of `sources` that each file imports at once. */
const neighbours = new Map(sources.map(file => [file, []]));

/** The files on the shortest way from a file back to itself. */
function circleOf(file) {
  const ways = neighbours.get(file).map(next => [next]);
  const seen = new Set();
  for (const way of ways) {
    if (way.at(-1) === file) return way;
    for (const next of neighbours.get(way.at(-1))) {
      if (!seen.has(next)) ways.push([...way, next]);
      seen.add(next);
    }
  }
  return undefined;
}

const faults = sources.flatMap(file =>
  [
    ...readFileSync(`${root}/${file}`, 'utf8').matchAll(/^(?:import|export)( type)?\b(?:[^;']*? from)? '([^']+)';|\bimport\('([^']+)'\)/gm),
  ].flatMap(([, type, eager, lazy]) => {
    const target = eager?.startsWith('.') && posix.join(posix.dirname(file), eager);
    if (target) neighbours.get(file).push(...[`${target}.ts`, `${target}/index.ts`].filter(path => neighbours.has(path)));
    const why = fault(file, eager ?? lazy, { lazy: !!lazy, typeOnly: !!type });
    return why ? [`${file}: '${eager ?? lazy}' ${why}`] : [];
  }),
);
for (const page of sources.filter(file => /^@(Component|Directive)\(/m.test(readFileSync(`${root}/${file}`, 'utf8')))) {
  const circle = circleOf(page);
  if (circle) faults.push(`${page}: is imported by ${circle.at(-2) ?? page}, which it needs itself; hand that a part instead`);
}
console.log(faults.join('\n') || `${sources.length} files: borders kept`);
process.exitCode = faults.length ? 1 : 0;
