import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { shared, workers } from '../vitest.config.mts';

/** A fresh clone has yet to learn how long each takes, and these would come last: their files are short. */
const LONG = /trading-day|addresses|order-entry|categories|printing|bills/;

class LongOnesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const rank = ({ moduleId }: TestSpecification) => (LONG.test(moduleId) ? 0 : 1);
    return (await super.sort(files)).sort((a, b) => rank(a) - rank(b));
  }
}

export default defineConfig({
  ...shared,
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: './journeys/chromium.ts',
    // A worker loads the cloud once.
    pool: 'forks',
    isolate: false,
    maxWorkers: workers,
    sequence: { sequencer: LongOnesFirst },
    testTimeout: 90_000,
    hookTimeout: 30_000,
    expect: { poll: { timeout: 15_000, interval: 25 } },
  },
});
