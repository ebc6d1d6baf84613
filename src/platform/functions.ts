import { Injectable } from '@angular/core';
import { Cloud } from './cloud';

/** A function answered, but with a failure. Its body often says why. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {
    super((body as { error?: { message?: string } } | undefined)?.error?.message ?? `The request failed with status ${status}.`);
  }
}

interface RequestOptions {
  /** Go through the relay that stands in front of the functions which browsers cannot call themselves. */
  relay?: boolean;
}

const loadClient = () => import('firebase/functions');

/** The cloud functions of the main project. Every request carries the signed-in person's token. */
@Injectable({ providedIn: 'root' })
export class CloudFunctions {
  constructor(private readonly cloud: Cloud) {}

  /** For a till. A browser does not ask again for a script that it once failed to get, so one call without network would end them all. */
  fetchAhead() {
    loadClient().catch(() => undefined);
  }

  /** Calls a callable function and gives back its result. */
  async call<T>(name: string, data: object = {}): Promise<T> {
    const { getFunctions, httpsCallableFromURL } = await loadClient();
    const { app, settings } = this.cloud;
    try {
      return (await httpsCallableFromURL<object, T>(getFunctions(app), `${settings.functionsBase}/${name}`)(data)).data;
    } catch (error) {
      // The SDK appends the status, " [404]", to a message that is meant for a person.
      if (error instanceof Error) error.message = error.message.replace(/ \[\d+]$/, '');
      throw error;
    }
  }

  /** `path` begins with "/". Parameters without a value are left out. An empty answer is undefined. */
  get<T>(path: string, parameters: Record<string, string | number | null | undefined> = {}, options: RequestOptions = {}) {
    const query = Object.entries(parameters)
      .flatMap(([name, value]) => (value == null ? [] : [`${name}=${encodeURIComponent(value)}`]))
      .join('&');
    const headers = options.relay ? { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' } : undefined;
    return this.request<T>(query ? `${path}?${query}` : path, { headers }, options);
  }

  post<T>(path: string, body: object, options: RequestOptions = {}) {
    return this.request<T>(path, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) }, options);
  }

  private async request<T>(
    path: string,
    init: { method?: string; headers?: Record<string, string>; body?: string },
    { relay }: RequestOptions,
  ): Promise<T | undefined> {
    const { functionsBase, relayOrigin } = this.cloud.settings;
    await this.cloud.auth.authStateReady();
    const token = await this.cloud.auth.currentUser?.getIdToken();
    const response = await fetch(`${relay && relayOrigin ? `${relayOrigin}/` : ''}${functionsBase}${path}`, {
      ...init,
      // The browser's cache would have a second try wait for a first that hangs.
      cache: 'no-store',
      headers: { ...init.headers, ...(token && { Authorization: `Bearer ${token}` }) },
    });
    const body = jsonOrText(await response.text());
    if (!response.ok) throw new HttpError(response.status, body);
    return body as T | undefined;
  }
}

function jsonOrText(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text || undefined;
  }
}
