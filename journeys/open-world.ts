import { chromium } from 'playwright-core';
import { expect, inject, onTestFinished } from 'vitest';
import type { CloudOptions } from '../cloud/server';
import { World } from './world';

export { PROJECT, type World } from './world';

/** Chromium logs it when a transaction finds that what it read has changed. The SDK then simply runs it again. */
const LOST_RACE = /status of 400 .*documents:commit/;

/** A world for one journey. The journey fails on a console error that it does not expect, and on a query without its index. */
export async function openWorld({ expectedErrors, ...cloud }: CloudOptions & { expectedErrors?: RegExp } = {}): Promise<World> {
  const browser = await chromium.connect(inject('chromium'));
  const world = await World.start(browser, cloud);
  onTestFinished(async () => {
    const problems = world.problems.filter(problem => !LOST_RACE.test(problem) && !expectedErrors?.test(problem));
    await world.close();
    await browser.close();
    expect(problems).toEqual([]);
    expect(world.cloud.firestore.missingIndexes.take(), 'queries that firestore.indexes.json has no entry for').toEqual([]);
  });
  return world;
}
