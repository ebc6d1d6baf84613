import type { Browser } from 'playwright-core';

/** What a `*.bench.ts` file exports by default. It prints its figures with `report`. */
export type Bench = (browser: Browser) => Promise<void>;

/** A phone's connection, as the browser's network emulation takes it. */
export const MIDDLING = { offline: false, latency: 150, downloadThroughput: 4e6 / 8, uploadThroughput: 1e6 / 8 };

export function report(name: string, value: number, unit: string, goal?: number) {
  const verdict = goal === undefined ? '' : `  (goal ${goal}${value > goal ? ', MISSED' : ''})`;
  console.log(`${name.padEnd(64)}${value.toFixed(value < 100 ? 1 : 0).padStart(8)} ${unit}${verdict}`);
}

/** `percentile(times, 50)` is the median. */
export function percentile(values: number[], percent: number): number {
  return values.toSorted((a, b) => a - b)[Math.max(Math.ceil((values.length * percent) / 100) - 1, 0)];
}

export const medianOf = <Figure extends string>(results: Record<Figure, number>[], figure: Figure) =>
  percentile(
    results.map(result => result[figure]),
    50,
  );

/** The results of running `measure` several times, one after the other. */
export async function repeat<T>(times: number, measure: (round: number) => Promise<T>): Promise<T[]> {
  const results: T[] = [];
  for (let round = 0; round < times; round++) results.push(await measure(round));
  return results;
}
