import type { Injector, Type } from '@angular/core';
import { Messages } from './messages';
import { tellFailure } from './write-notices';

/**
 * A service that a screen needs only for some taps, so that its script does not hold up the screen.
 * Undefined when that could not be fetched; the person has then been told `whatFailed`.
 */
export async function fetchedService<Service>(
  injector: Injector,
  loading: Promise<Type<Service>>,
  whatFailed: string,
): Promise<Service | undefined> {
  try {
    return injector.get(await loading);
  } catch (error) {
    tellFailure(injector.get(Messages), whatFailed, error);
    return undefined;
  }
}
