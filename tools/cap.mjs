#!/usr/bin/env node
// `npx cap`. Capacitor's command line needs Node.js 22, which nothing else here does, so it is fetched on first use, with a Node if need be.
import { run } from './ready.mjs';

const node = parseInt(process.versions.node) < 22 ? ['--package=node@22'] : [];
run('npm', 'exec', '--yes', '--loglevel=error', ...node, '--package=@capacitor/cli@8.7.1', '--', 'capacitor', ...process.argv.slice(2));
