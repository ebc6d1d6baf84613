import { Injectable } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import { GeoPoint, Timestamp } from 'firebase/firestore';
import { type TextStore, unlessBlocked } from './text-store';

/** A key that knows the type of its value. */
export interface StorageKey<T> {
  readonly name: string;
  /** Never set: it only carries the type. */
  readonly holds?: T;
}

const nameOf = (key: StorageKey<unknown> | string) => (typeof key === 'string' ? key : key.name);

/** What this device remembers between runs. It has a space of its own: the SDK's sign-in and cache are not in it. */
@Injectable({ providedIn: 'root', useFactory: () => new DeviceStorage(unlessBlocked('localStorage', Preferences)) })
export class DeviceStorage {
  constructor(private readonly store: TextStore) {}

  /** Null when nothing is stored, or nothing that can be read. */
  async get<T>(key: StorageKey<T> | string): Promise<T | null> {
    try {
      const { value } = await this.store.get({ key: nameOf(key) });
      return value === null ? null : JSON.parse(value, reviveTime);
    } catch (error) {
      console.warn(`The stored "${nameOf(key)}" cannot be read.`, error);
      return null;
    }
  }

  /** Stores the value as it is now. Fails when the device refuses, as a full one does. */
  async set<T>(key: StorageKey<T> | string, value: NoInfer<T> | null | undefined) {
    await this.store.set({ key: nameOf(key), value: JSON.stringify(value ?? null, markTime) });
  }

  /** `set` for a caller that neither waits nor could do anything about a failure. */
  save<T>(key: StorageKey<T> | string, value: NoInfer<T> | null | undefined) {
    this.set(key, value).catch(error => console.warn(`"${nameOf(key)}" was not stored.`, error));
  }

  remove(key: StorageKey<unknown> | string) {
    return this.store.remove({ key: nameOf(key) });
  }

  async keys() {
    return (await this.store.keys()).keys;
  }

  async entries(): Promise<[key: string, value: unknown][]> {
    return Promise.all((await this.keys()).map(async key => [key, await this.get(key)]));
  }

  clear() {
    return this.store.clear();
  }
}

/** Plain JSON would hand a date back as a text and a time stamp or a geo point as a map. */
function markTime(this: Record<string, unknown>, field: string, value: unknown) {
  const original = this[field];
  if (original instanceof Date) return { $date: original.getTime() };
  if (original instanceof GeoPoint) return { $point: [original.latitude, original.longitude] };
  return original instanceof Timestamp ? { $stamp: [original.seconds, original.nanoseconds] } : value;
}

function reviveTime(_field: string, value: { $date?: number | null; $stamp?: [number, number]; $point?: [number, number] } | null) {
  if (value?.$date !== undefined) return new Date(value.$date ?? NaN);
  if (value?.$point) return new GeoPoint(...value.$point);
  return value?.$stamp ? new Timestamp(...value.$stamp) : value;
}
