import type { StorageKey, TabStorage } from '#platform';

/** The order that the screen shows to a guest without an account. He finds its number nowhere else, and phones load a tab anew that was in the background. */
export const SHOWN_ORDER: StorageKey<{ id: string; shopkey: string }> = { name: 'shownOrder' };

/** Nothing also where the browser lets pages store nothing. */
export const shownOrder = (tab: TabStorage) => tab.get(SHOWN_ORDER).catch(() => undefined);
