import { chromium } from 'playwright-core';
import { expect, inject, onTestFinished, vi } from 'vitest';
import type { CloudOptions } from '../cloud/server';
import { World } from './world';

export { PROJECT, type World } from './world';

/** Chromium logs it when a transaction finds that what it read has changed. The SDK then simply runs it again. */
const LOST_RACE = /status of 400 .*documents:commit/;
/** The SDK logs it when one tab of a device is a moment ahead of another, which happens only to clocks that a journey has set. */
const CLOCKS_APART = /Detected an update time that is in the future/;

interface WorldOptions extends CloudOptions {
  expectedErrors?: RegExp;
  /** What the clocks show at the start: the cloud's, which runs in this process, and those of all devices. */
  time?: Date;
}

/** A world for one journey. The journey fails on a console error that it does not expect, and on a query without its index. */
export async function openWorld({ expectedErrors, time, ...cloud }: WorldOptions = {}): Promise<World> {
  if (time) {
    vi.useFakeTimers({ toFake: ['Date'], now: time, shouldAdvanceTime: true });
    onTestFinished(() => void vi.useRealTimers());
  }
  const addresses = inject('chromium');
  const browser = await chromium.connect(addresses[Number(process.env['VITEST_POOL_ID']) % addresses.length]);
  const world = await World.start(browser, cloud);
  world.setsClocks = !!time;
  // Without a graphics card, every blinking mark and moving ground takes time from what is tested.
  world.settings = { reducedMotion: 'reduce' };
  onTestFinished(async () => {
    const problems = world.problems.filter(problem => ![LOST_RACE, CLOCKS_APART, expectedErrors].some(expected => expected?.test(problem)));
    await world.close();
    await browser.close();
    expect(problems).toEqual([]);
    expect(world.cloud.firestore.missingIndexes.take(), 'queries that firestore.indexes.json has no entry for').toEqual([]);
  });
  return world;
}
