import { DeviceStorage, memoryStore } from '#platform';

/** The real `DeviceStorage` of a device that keeps its texts in memory and starts with `stored`. */
export function memoryStorage(stored: Record<string, unknown> = {}) {
  const storage = new DeviceStorage(memoryStore());
  for (const [key, value] of Object.entries(stored)) storage.save(key, value);
  return storage;
}
