import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import ts from 'typescript';
import { defineConfig, type Plugin } from 'vitest/config';

const installed = (path: string) => fileURLToPath(new URL(`node_modules/${path}`, import.meta.url));

// Opening hours and business days follow the device's clock, so tests must not depend on where they run.
process.env['TZ'] = 'Australia/Brisbane';

/** Keeps the parameter types of decorated classes, so that a test can have a page made with all it asks for. */
const constructorTypes: Plugin = {
  name: 'constructor-types',
  enforce: 'pre',
  transform(code, fileName) {
    if (!fileName.endsWith('.ts') || !/^@(Component|Directive|Injectable|Pipe)\(/m.test(code)) return undefined;
    const { outputText, sourceMapText } = ts.transpileModule(code, {
      fileName,
      compilerOptions: {
        target: ts.ScriptTarget.ES2022,
        module: ts.ModuleKind.ESNext,
        experimentalDecorators: true,
        emitDecoratorMetadata: true,
        useDefineForClassFields: false,
        sourceMap: true,
      },
    });
    return { code: outputText, map: sourceMapText };
  },
};

/** The floor's grid looks at `window` as soon as it is imported. A global one would make the SDK take Node for a browser. */
const gridWindow: Plugin = {
  name: 'grid-window',
  transform: (code, fileName) => (fileName.includes('/angular-gridster2/') ? `const window = {};${code}` : undefined),
};

/** A quarter of the cores is left to the build and to Chromium. */
export const workers = Math.ceil(availableParallelism() * 0.75);

export const shared = defineConfig({
  resolve: {
    // The SDK's Node builds speak gRPC and know no phone sign-in; its browser builds run in Node as they are.
    alias: [
      { find: /^firebase\/firestore$/, replacement: installed('@firebase/firestore/dist/index.esm.js') },
      { find: /^firebase\/auth$/, replacement: installed('@firebase/auth/dist/esm/index.js') },
    ],
  },
  plugins: [constructorTypes, gridWindow],
});

export default defineConfig({
  ...shared,
  test: {
    include: ['{src,cloud,tools}/**/*.spec.ts'],
    setupFiles: ['./src/testing/setup.ts'],
    // Not threads: SQLite's native module can abort the whole run when one of them ends.
    pool: 'forks',
    isolate: false,
    maxWorkers: workers,
    testTimeout: 20_000,
    hookTimeout: 20_000,
    expect: { poll: { timeout: 5000, interval: 10 } },
    server: { deps: { inline: [/@ionic\//, /ionicons/, /angular-gridster2/] } },
  },
});
