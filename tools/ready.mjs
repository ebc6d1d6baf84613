// Makes a fresh clone ready, with nothing but Node and npm: node tools/ready.mjs [install] [build] [browser]
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, readdirSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

export function run(command, ...args) {
  const done = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32' && command !== process.execPath,
  });
  if (done.status === 0) return;
  console.error(`"${command} ${args.join(' ')}" failed${done.error ? `: ${done.error.message}` : ''}`);
  process.exit(done.status || 1);
}

/** Every file below a folder of the project, as a sorted list of paths from the project's root. */
export const filesIn = folder =>
  readdirSync(join(root, folder), { withFileTypes: true, recursive: true })
    .filter(entry => entry.isFile())
    .map(entry =>
      join(entry.parentPath, entry.name)
        .slice(root.length + 1)
        .replaceAll('\\', '/'),
    )
    .sort();

export const isTestCode = file => /\.(spec|fixture)\.ts$/.test(file) || file.startsWith('src/testing/');

/** Does the work unless its inputs are as they were when it was last done. */
async function unlessDone(stamp, inputs, work) {
  const hash = createHash('sha256');
  for (const input of inputs) hash.update(input).update(readFileSync(join(root, input)));
  const state = hash.digest('hex');
  const file = join(root, stamp);
  if (existsSync(file) && readFileSync(file, 'utf8') === state) return;
  await work();
  writeFileSync(file, state);
}

const install = () =>
  unlessDone('node_modules/.ready', ['package-lock.json'], () =>
    run('npm', 'ci', '--include=dev', '--ignore-scripts', '--no-audit', '--no-fund'),
  );

/** Empties `dist/` first. `options` are those of `ng build`. */
export async function buildApp(...options) {
  run(process.execPath, 'node_modules/@angular/cli/bin/ng.js', 'build', ...options);
  // It needs packages, which may not have been there when this file was loaded.
  const { addHeadStart } = await import('./head-start.mjs');
  await addHeadStart(join(root, 'dist/browser'));
}

const build = () =>
  unlessDone(
    'dist/.ready',
    [
      'package-lock.json',
      'angular.json',
      'tsconfig.json',
      'tsconfig.app.json',
      'tools/built-scripts.mjs',
      'tools/head-start.mjs',
      ...filesIn('src').filter(file => !isTestCode(file)),
    ],
    buildApp,
  );

/** The first of these programs that PATH has. */
const which = (...names) =>
  names.flatMap(name => (process.env.PATH ?? '').split(delimiter).map(folder => join(folder, name))).find(existsSync);

/** The path of Chromium, which is installed first where that is possible. Its headless shell has no window, and does the same with less work. */
export function browser() {
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const find = () => process.env.CHROME_BIN || which(...names);
  if (!find() && process.getuid?.() === 0 && which('apt-get')) {
    run('apt-get', 'update', '-q');
    run('apt-get', 'install', '-q', '-y', '--no-install-recommends', names[0]);
  }
  const found = find();
  if (found) return found;
  console.error('The browser tests need Chromium: install it, or set CHROME_BIN to its path.');
  process.exit(1);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) for (const step of process.argv.slice(2)) await { install, build, browser }[step]();
