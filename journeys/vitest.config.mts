import { defineConfig } from 'vitest/config';
import { shared, workers } from '../vitest.config.mts';

export default defineConfig({
  ...shared,
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: './journeys/chromium.ts',
    maxWorkers: workers,
    testTimeout: 90_000,
    hookTimeout: 30_000,
    expect: { poll: { timeout: 15_000, interval: 25 } },
  },
});
