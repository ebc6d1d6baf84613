import type { PreferencesPlugin } from '@capacitor/preferences';

export type TextStore = Pick<PreferencesPlugin, 'get' | 'set' | 'remove' | 'keys' | 'clear'>;

/** Forgets everything when the page is left. */
export function memoryStore(): TextStore {
  const texts = new Map<string, string>();
  return {
    get: async ({ key }) => ({ value: texts.get(key) ?? null }),
    set: async ({ key, value }) => void texts.set(key, value),
    remove: async ({ key }) => void texts.delete(key),
    keys: async () => ({ keys: [...texts.keys()] }),
    clear: async () => texts.clear(),
  };
}

/** In a browser that lets pages store nothing, guests would else not see what they have just put into their table's cart. */
export function unlessBlocked(area: 'localStorage' | 'sessionStorage', store: TextStore): TextStore {
  try {
    return globalThis[area] ? store : memoryStore();
  } catch {
    return memoryStore();
  }
}
