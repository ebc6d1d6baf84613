import type { StorageKey } from '#platform';

/** The order that the screen shows to a guest without an account. He finds its number nowhere else, and phones load a tab anew that was in the background. */
export const SHOWN_ORDER: StorageKey<{ id: string; shopkey: string }> = { name: 'shownOrder' };
