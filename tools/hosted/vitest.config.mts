import { fileURLToPath } from 'node:url';
import { defineConfig, mergeConfig } from 'vitest/config';
import usual from '../../vitest.config.mts';

const inProject = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

/** The same test files, with the emulator's cloud in place of `cloud/testing.ts`. */
export default defineConfig({
  ...mergeConfig(usual, {
    resolve: { alias: [{ find: /^[./]+\/testing$/, replacement: inProject('cloud/hosted/emulator/cloud.fixture.ts') }] },
  }),
  root: inProject(''),
  test: {
    ...usual.test,
    include: ['cloud/{functions,rules/access}/**/*.spec.ts', 'tools/hosted/*.spec.ts'],
    // The emulator checks no token.
    exclude: ['cloud/rules/access/tokens.spec.ts'],
    // The emulator settles a fight for a document by letting locks run out.
    testTimeout: 180_000,
    expect: { poll: { timeout: 30_000, interval: 50 } },
    maxWorkers: 3,
  },
});
