import type { IncomingMessage } from 'node:http';
import { CloudError } from './errors';

/** Counts what each network address has of something, so that one machine cannot use up what is there for all. */
export class Shares {
  private readonly taken = new Map<string, number>();

  constructor(private readonly most: number) {}

  /** Fails if the address would have more than its share. */
  take(address: string, amount = 1) {
    const sum = (this.taken.get(address) ?? 0) + amount;
    if (sum > this.most) throw new CloudError('RESOURCE_EXHAUSTED', 'Too much is under way from your network. Try again in a moment.');
    this.taken.set(address, sum);
  }

  giveBack(address: string, amount = 1) {
    const left = (this.taken.get(address) ?? 0) - amount;
    if (left > 0) this.taken.set(address, left);
    else this.taken.delete(address);
  }
}

/** The same for requests that are under way. Those that began first make room, or one phone on a café's network would keep its tills out. */
export class RequestShares {
  private readonly underWay = new Map<string, Map<IncomingMessage, number>>();

  constructor(private readonly most: number) {}

  take(address: string, request: IncomingMessage, amount = 1) {
    const own = this.underWay.get(address) ?? new Map<IncomingMessage, number>();
    this.underWay.set(address, own.set(request, (own.get(request) ?? 0) + amount));
    let sum = [...own.values()].reduce((total, each) => total + each, 0);
    for (const [oldest, held] of own) {
      if (sum <= this.most) break;
      sum -= held;
      own.delete(oldest);
      oldest.socket.destroy();
    }
  }

  giveBack(address: string, request: IncomingMessage) {
    const own = this.underWay.get(address);
    if (own?.delete(request) && !own.size) this.underWay.delete(address);
  }
}
