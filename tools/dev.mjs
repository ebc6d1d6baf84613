// npm run dev: the cloud, and the app built anew at each change, readable and with source maps.
import { spawn } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { root } from './ready.mjs';

/** Beside the build for guests, which `npm start` goes on serving. */
const APP = 'dist/dev/browser';

const run = (...args) =>
  spawn(process.execPath, args, { cwd: root, stdio: 'inherit', env: { ...process.env, APP } }).on('exit', code => process.exit(code ?? 0));

rmSync(join(root, APP), { recursive: true, force: true });
run('node_modules/@angular/cli/bin/ng.js', 'build', '--configuration=development', '--watch');
while (!existsSync(join(root, APP, 'index.html'))) await pause(200);
// It starts anew when one of its own files changes, and keeps its data.
run('node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'cloud/main.ts');
