import type { Page } from 'playwright-core';

const SETTLE_MS = 8000;
const IDLE_MS = 30_000;
/** Of a screen with 60 frames a second. */
const FRAME_MS = 1000 / 60;

/**
 * Counts the timers, answers and events that run inside Angular's zone. After each of them the whole app is checked.
 * A check that a signal asks for enters the zone too.
 */
const COUNT_CHECKS = `(() => {
  window.causesOfChecks = [];
  let last = 0;
  for (const way of ['runTask', 'run']) {
    const enter = Zone.prototype[way];
    Zone.prototype[way] = function (work, ...rest) {
      // What runs within one frame shares a check.
      if (this.get('isAngularZone') && performance.now() - last > 16) {
        last = performance.now();
        causesOfChecks.push(work.source ?? 'zone.run');
      }
      return enter.call(this, work, ...rest);
    };
  }
})()`;

export async function checksWhileIdle(page: Page) {
  await page.waitForTimeout(SETTLE_MS);
  await page.evaluate(COUNT_CHECKS);
  const tools = await page.context().newCDPSession(page);
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.waitForTimeout(IDLE_MS);
  const { metrics } = await tools.send('Performance.getMetrics');
  await tools.detach();
  const busyMs = metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  const causes = await page.evaluate<string[]>('causesOfChecks');
  return { causes, inTenSeconds: (causes.length * 10_000) / IDLE_MS, busyMs: (busyMs * 10_000) / IDLE_MS };
}

/** Megabytes of script memory that a page still holds after collecting its garbage. */
export async function memoryOf(page: Page) {
  const tools = await page.context().newCDPSession(page);
  await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  await tools.detach();
  return usedSize / 2 ** 20;
}

/** For a page in the simulated shell. */
export async function setConnected(page: Page, connected: boolean) {
  await page.context().setOffline(!connected);
  await page.evaluate(`shell.setConnected(${connected})`);
}

/**
 * Taps `target` just after a frame was drawn, as a finger does: how many frames later `shown` is on the screen, and the ms until
 * it is drawn. A frame that comes late counts as all those that it has cost. Both are expressions of the page.
 */
export const tapUntil = (page: Page, target: string, shown: string) =>
  page.evaluate<{ frames: number; ms: number }>(`(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const drawn = () => new Promise(resolve => setTimeout(resolve));
    const before = await frame();
    await drawn();
    const start = performance.now();
    ${target}.click();
    let at;
    do at = await frame(); while (!${shown});
    await drawn();
    return { frames: Math.round((at - before) / ${FRAME_MS}), ms: performance.now() - start };
  })()`);

/** The ms between frames while `work` goes on. */
export async function framesDuring(page: Page, work: () => Promise<unknown>) {
  const watch = await page.evaluateHandle<{ times: number[]; on: boolean }>(`(() => {
    const watch = { times: [], on: true };
    const tick = now => watch.on && (watch.times.push(now), requestAnimationFrame(tick));
    requestAnimationFrame(tick);
    return watch;
  })()`);
  await work();
  const times = await watch.evaluate(watch => ((watch.on = false), watch.times));
  return times.slice(1).map((time, at) => time - times[at]);
}
