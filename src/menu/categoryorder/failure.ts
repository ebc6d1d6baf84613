import { tellFailure } from '#ui';
import type { CategoryorderComponent } from './categoryorder.component';

/** The edits cannot be stored as they stand; its message is for the person at the screen. */
export class InvalidInput extends Error {}

export function reportFailure(manager: CategoryorderComponent, what: string, error: unknown) {
  if (error instanceof InvalidInput) manager.presentToast(error.message);
  else tellFailure(manager.messages, what, error);
}
