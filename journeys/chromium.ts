import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { launchOptions } from './world';

declare module 'vitest' {
  interface ProvidedContext {
    /** An address for each worker. */
    chromium: string[];
  }
}

/**
 * A Chromium for each worker: one draws all its pages in turn, so the journeys would wait for each other. Each person in them gets a browser
 * profile of their own.
 */
export default async function (project: TestProject) {
  const workers = Array.from({ length: project.vitest.config.maxWorkers });
  const servers = await Promise.all(workers.map(() => chromium.launchServer(launchOptions())));
  project.provide(
    'chromium',
    servers.map(server => server.wsEndpoint()),
  );
  return () => Promise.all(servers.map(server => server.close()));
}
