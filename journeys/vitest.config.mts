import { defineConfig } from 'vitest/config';
import { shared } from '../vitest.config.mts';

export default defineConfig({
  ...shared,
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: './journeys/chromium.ts',
    maxWorkers: 4,
    testTimeout: 90_000,
    hookTimeout: 30_000,
    expect: { poll: { timeout: 15_000, interval: 25 } },
  },
});
