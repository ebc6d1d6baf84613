import { Injectable } from '@angular/core';
import { DeviceStorage } from './device-storage';
import { type TextStore, unlessBlocked } from './text-store';

const PREFIX = 'tab.';

const names = () => Object.keys(sessionStorage).flatMap(key => (key.startsWith(PREFIX) ? [key.slice(PREFIX.length)] : []));

const sessionStore: TextStore = {
  get: async ({ key }) => ({ value: sessionStorage.getItem(PREFIX + key) }),
  set: async ({ key, value }) => sessionStorage.setItem(PREFIX + key, value),
  remove: async ({ key }) => sessionStorage.removeItem(PREFIX + key),
  keys: async () => ({ keys: names() }),
  clear: async () => names().forEach(name => sessionStorage.removeItem(PREFIX + name)),
};

/** What one tab remembers over a reload. No other tab sees it, and a value is stored before the call returns. */
@Injectable({ providedIn: 'root', useFactory: () => new TabStorage(unlessBlocked('sessionStorage', sessionStore)) })
export class TabStorage extends DeviceStorage {}
