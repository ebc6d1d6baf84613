// Builds for a hosted project, the app into dist/ and the functions into dist-functions/: npm run build:hosted [-- app | functions]
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseEnv } from 'node:util';
import { buildApp, root } from '../ready.mjs';
import { bundleFunctions } from './bundle';
import { appSettings, checkedSettings, functionSettings } from './settings';

function readSettings() {
  const file = join(root, 'hosted.env');
  try {
    return checkedSettings({ ...(existsSync(file) && parseEnv(readFileSync(file, 'utf8'))), ...process.env });
  } catch (error) {
    console.error(`Nothing was built. In hosted.env or the environment (see hosted.example.env):\n${(error as Error).message}`);
    return process.exit(1);
  }
}

const settings = readSettings();
const [, , only] = process.argv;
if (only !== 'app') await bundleFunctions(join(root, 'dist-functions'), functionSettings(settings));
if (only !== 'functions') await buildApp('--define', `HOSTED_SETTINGS=${JSON.stringify(appSettings(settings))}`);
