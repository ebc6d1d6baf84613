import { DeviceStorage } from '#platform';

/** The real `DeviceStorage` of a device that keeps its texts in memory and starts with `stored`. */
export function memoryStorage(stored: Record<string, unknown> = {}) {
  const texts = new Map<string, string>();
  const storage = new DeviceStorage({
    get: async ({ key }) => ({ value: texts.get(key) ?? null }),
    set: async ({ key, value }) => void texts.set(key, value),
    remove: async ({ key }) => void texts.delete(key),
    keys: async () => ({ keys: [...texts.keys()] }),
    clear: async () => texts.clear(),
  });
  for (const [key, value] of Object.entries(stored)) storage.save(key, value);
  return storage;
}
