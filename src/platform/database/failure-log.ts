import { Injectable } from '@angular/core';
import { Database } from './database';

/** An error as text that can be stored or shown. */
export function errorText(error: unknown): string {
  if (error instanceof Error) return error.message;
  return typeof error === 'string' ? error : (JSON.stringify(error) ?? 'unknown');
}

/** What the platform's staff must know: one document in a log collection for each failure. */
@Injectable({ providedIn: 'root' })
export class FailureLog {
  constructor(private readonly db: Database) {}

  /** Never throws: a failing log is not a new failure. */
  async record(collection: string, entry: object): Promise<void> {
    try {
      await this.db.add(collection, entry);
    } catch (error) {
      console.warn(`Nothing could be logged to "${collection}".`, error);
    }
  }
}
