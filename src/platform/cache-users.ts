const KEY = 'servora.cacheUsers';

/**
 * Who may have unsent writes in the device's lasting cache. The SDK keeps them for each person apart, and can only empty the
 * cache as a whole and before its first use: so that happens at the first start after the last of these people has left.
 */
export class CacheUsers {
  constructor(private readonly storage: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>) {}

  get haveAllLeft() {
    return this.read()?.length === 0;
  }

  /** Somebody has signed out before everything was sent, or works here in another tab. */
  get areSeveral() {
    return (this.read()?.length ?? 0) > 1;
  }

  enter(uid: string) {
    this.write([...new Set(this.read()).add(uid)]);
  }

  /** For somebody whose writes are all delivered. */
  leave(uid: string) {
    this.write((this.read() ?? []).filter(user => user !== uid));
  }

  noteEmptied() {
    if (this.haveAllLeft) this.storage.removeItem(KEY);
  }

  /** Emptying the cache ends the database clients of the other tabs. */
  onEmptiedByOtherTab(react: () => void) {
    addEventListener('storage', ({ key, newValue }) => key === KEY && newValue === null && react());
  }

  private read(): string[] | undefined {
    return this.storage.getItem(KEY)?.split(' ').filter(Boolean);
  }

  private write(users: string[]) {
    try {
      this.storage.setItem(KEY, users.join(' '));
    } catch (error) {
      // Without a list nobody has left, so nothing is emptied.
      this.storage.removeItem(KEY);
      console.warn('The cache will outlast a sign-out.', error);
    }
  }
}
