import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { launchOptions } from './world';

declare module 'vitest' {
  interface ProvidedContext {
    chromium: string;
  }
}

/** One Chromium serves all journeys; each person in them gets a browser profile of their own. */
export default async function (project: TestProject) {
  const server = await chromium.launchServer(launchOptions());
  project.provide('chromium', server.wsEndpoint());
  return () => server.close();
}
