import { Injectable } from '@angular/core';
import { collectionPath } from '#records';
import { Database } from './database';

/** An error as text that can be stored or shown. */
export function errorText(error: unknown): string {
  if (error instanceof Error) return error.message;
  return typeof error === 'string' ? error : (JSON.stringify(error) ?? 'unknown');
}

/** The logs that the access rules let a device write to. */
type Log =
  | 'cartWriteCheck'
  | 'error'
  | 'errorOrder'
  | 'notice'
  | 'opError'
  | 'autoconfirmErr'
  | 'errorAlert'
  | 'billerror'
  | 'eftError'
  | 'orderErrorPayAtShop'
  | 'payerror'
  | 'presult';

/** Only people read the entries, so they have no fixed fields. */
export const logPath = (log: Log) => collectionPath<object>(log);

/** What the platform's staff must know: one document in a log collection for each failure. */
@Injectable({ providedIn: 'root' })
export class FailureLog {
  constructor(private readonly db: Database) {}

  /** Never throws: a failing log is not a new failure. */
  async record(log: Log, entry: object): Promise<void> {
    try {
      await this.db.add(logPath(log), entry);
    } catch (error) {
      console.warn(`Nothing could be logged to "${log}".`, error);
    }
  }
}
