// The little of a browser that the SDK's browser build and Angular's injector need in order to run in Node.

/** The SDK streams with `fetch`; only transactions and counts still go through this. */
class FetchBackedRequest {
  readyState = 0;
  status = 0;
  statusText = '';
  responseText = '';
  response = '';
  onreadystatechange: (() => void) | null = null;
  private target = { method: 'GET', url: '' };
  private readonly headers: Record<string, string> = {};
  private readonly aborter = new AbortController();
  private answered = new Headers();

  open(method: string, url: string) {
    this.target = { method, url };
    this.reach(1);
  }

  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }

  getResponseHeader(name: string) {
    return this.answered.get(name);
  }

  getAllResponseHeaders() {
    return [...this.answered].map(([name, value]) => `${name}: ${value}`).join('\r\n');
  }

  abort() {
    this.aborter.abort();
  }

  async send(body?: string) {
    const { method, url } = this.target;
    try {
      const response = await fetch(url, { method, headers: this.headers, body: body || undefined, signal: this.aborter.signal });
      this.responseText = this.response = await response.text();
      this.answered = response.headers;
      this.status = response.status;
      this.statusText = response.statusText;
    } catch {
      this.status = 0;
    }
    if (!this.aborter.signal.aborted) this.reach(4);
  }

  private reach(state: number) {
    this.readyState = state;
    this.onreadystatechange?.();
  }
}

Object.assign(globalThis, { XMLHttpRequest: FetchBackedRequest });

// The compiler announces a constructor's parameter types here, and Angular asks for them.
const parameterTypes = new WeakMap<object, unknown[]>();
Object.assign(Reflect, {
  metadata: (key: string, types: unknown[]) => (target: object, member?: string) => {
    if (key === 'design:paramtypes' && member === undefined) parameterTypes.set(target, types);
  },
  getOwnMetadata: (key: string, target: object) => (key === 'design:paramtypes' ? parameterTypes.get(target) : undefined),
});
