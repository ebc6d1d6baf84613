// The little of a browser that the SDK's browser build and Angular's injector need in order to run in Node.

/** When a kept connection turns out to be closed, a browser sends the request again over another; Node's `fetch` fails. */
async function fetchAsBrowser(url: string, request: RequestInit): Promise<Response> {
  try {
    return await fetch(url, request);
  } catch (error) {
    const wasKept = (error as { cause?: { socket?: { bytesRead: number } } }).cause?.socket?.bytesRead;
    if (!wasKept) throw error;
    return fetchAsBrowser(url, request);
  }
}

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
      const request = { method, headers: this.headers, body: body || undefined, signal: this.aborter.signal };
      const response = await fetchAsBrowser(url, request);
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

const LONGEST_TIMER_MS = 2 ** 31 - 1;
const startTimer = globalThis.setTimeout;

/**
 * Each connection that the SDK ends leaves a timer of 45 seconds, which starts anew when the clock says that it was too early. After a
 * test has set the clock back by years, Node cannot wait that long, and would end all those timers again every millisecond.
 */
function setTimeoutWithinReach(...[work, ms = 0, ...rest]: Parameters<typeof startTimer>) {
  const isTooLong = ms > LONGEST_TIMER_MS && new Error().stack?.includes('webchannel');
  return startTimer(work, isTooLong ? LONGEST_TIMER_MS : ms, ...rest);
}

globalThis.setTimeout = Object.assign(setTimeoutWithinReach, startTimer);

// The compiler announces a constructor's parameter types here, and Angular asks for them.
const parameterTypes = new WeakMap<object, unknown[]>();
Object.assign(Reflect, {
  metadata: (key: string, types: unknown[]) => (target: object, member?: string) => {
    if (key === 'design:paramtypes' && member === undefined) parameterTypes.set(target, types);
  },
  getOwnMetadata: (key: string, target: object) => (key === 'design:paramtypes' ? parameterTypes.get(target) : undefined),
});
