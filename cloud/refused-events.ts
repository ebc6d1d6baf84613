import { MINUTE_MS } from '#records';

const told = new Map<string, number>();

/**
 * Vendors say in their own consoles only that an event was refused. The log says why: once in ten minutes, as anybody can send any number of
 * them.
 */
export function logRefusedEvent(why: string) {
  if (Date.now() - (told.get(why) ?? 0) < 10 * MINUTE_MS) return;
  told.set(why, Date.now());
  console.warn(`An event was refused: ${why}`);
}
