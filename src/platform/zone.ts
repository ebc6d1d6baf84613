import type { NgZone } from '@angular/core';

/**
 * Angular checks the whole app after every timer and answer inside its zone. The SDK polls and keeps its connections alive all day,
 * so it is called outside, and only what it has to tell is brought back in.
 */
export type AppZone = Pick<NgZone, 'run' | 'runOutsideAngular'>;

/** For where there is no screen. */
export const noZone: AppZone = { run: work => work(), runOutsideAngular: work => work() };
