import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { hostedBackend } from '../../cloud/hosted/backend';
import { root } from '../ready.mjs';

/** Installed in the hosted project. All else is in the bundle. */
const PACKAGES = ['firebase-admin', 'firebase-functions', 'nodemailer'];

const versionOf = (name: string): string => JSON.parse(readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8')).version;

/** Makes `folder` the package that is deployed, with `settings` as its environment. Gives the files that went into it. */
export async function bundleFunctions(folder: string, settings: Record<string, string>): Promise<string[]> {
  const names = Object.values(hostedBackend).flatMap(Object.keys);
  const { metafile } = await build({
    absWorkingDir: root,
    // The service looks for each endpoint among the exports.
    stdin: {
      contents: `import { endpoints } from './cloud/hosted/main'; export const { ${names.join(', ')} } = endpoints;`,
      resolveDir: root,
    },
    banner: { js: `Object.assign(process.env, ${JSON.stringify(settings)});` },
    outfile: join(folder, 'index.js'),
    bundle: true,
    platform: 'node',
    format: 'cjs',
    external: PACKAGES,
    metafile: true,
  });
  const dependencies = Object.fromEntries(PACKAGES.map(name => [name, versionOf(name)]));
  const manifest = { name: 'servora-functions', private: true, main: 'index.js', engines: { node: '22' }, dependencies };
  writeFileSync(join(folder, 'package.json'), JSON.stringify(manifest, null, 2));
  return Object.keys(metafile.inputs);
}
