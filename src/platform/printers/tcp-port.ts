import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Cloud } from '../cloud';
import { within } from '../patience';
import { dialByPlugin } from './tcp-plugin';
import { dialByRelay } from './tcp-relay';

/** One job's connection to a network printer. Nothing is ever read from it. */
export interface TcpConnection {
  write(bytes: Uint8Array): Promise<void>;
  /** Shuts down the sending side; what was written still arrives. */
  end(): Promise<void>;
  /** Gives the connection up. Never fails. */
  drop(): void;
}

export type Dial = (host: string, port: number) => Promise<TcpConnection>;

/** A printer that is switched off says nothing at all, and the system would wait minutes for it. */
const OPEN_LIMIT_MS = 4000;
const WRITE_LIMIT_MS = 20_000;

const inTime = <T>(ms: number, step: Promise<T>) => within(ms, step, 'The printer does not answer.');

/** The way to network printers. Whatever it is asked, it answers in good time. */
@Injectable({ providedIn: 'root', useFactory: () => new TcpPort(dialOfThisDevice()) })
export class TcpPort {
  constructor(private readonly dial: Dial) {}

  async open(host: string, port: number): Promise<TcpConnection> {
    const opening = this.dial(host, port);
    const connection = await inTime(OPEN_LIMIT_MS, opening).catch(error => {
      // Most printers serve one connection at a time: one that opens late must not stand in the way of the retry.
      void opening.then(late => late.drop()).catch(() => undefined);
      throw error;
    });
    const orDrop = (step: Promise<void>) =>
      inTime(WRITE_LIMIT_MS, step).catch(error => {
        connection.drop();
        throw error;
      });
    return { write: bytes => orDrop(connection.write(bytes)), end: () => orDrop(connection.end()), drop: () => connection.drop() };
  }
}

function dialOfThisDevice(): Dial {
  if (Capacitor.isNativePlatform()) return dialByPlugin;
  const cloud = inject(Cloud);
  return (host, port) => dialByRelay(cloud, { host, port: String(port) });
}
