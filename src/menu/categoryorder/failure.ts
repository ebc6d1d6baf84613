import { isUnreachable } from '#platform';
import type { CategoryorderComponent } from './categoryorder.component';

/** The edits cannot be stored as they stand; its message is for the person at the screen. */
export class Unfit extends Error {}

export function reportFailure(manager: CategoryorderComponent, what: string, error: unknown) {
  if (error instanceof Unfit) return void manager.presentToast(error.message);
  console.warn(what, error);
  manager.messages.toast(`${what} ${isUnreachable(error) ? 'Check the connection and try again.' : 'Please try again.'}`, {
    color: 'danger',
    duration: 5000,
  });
}
