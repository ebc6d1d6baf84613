import { deviceKeys } from '#app';
import type { Claim } from '#app/auto-confirm';
import { AppRun, type DeviceStorage, type StorageKey, StoredList } from '#platform';
import type { OrderLine, PrinterSetting } from '#records';
import type { PrintedOrder } from '../printables';

/** What one printer prints of a docket, or the stickers of an order that are still to come out of it. */
export interface DocketCopy {
  id: string;
  shopkey: string | null;
  printer: PrinterSetting;
  order: PrintedOrder;
  lines: OrderLine[];
  header?: string | null;
  single: boolean;
  stickers?: boolean;
  claim?: Claim;
}

/** `run`: the run of the app that answers for the copy, if any. */
type Owed = DocketCopy & { run: string };

function withoutFirstUnit(copy: Owed): Owed | [] {
  const [line, ...rest] = copy.lines;
  const lines = line.quantity > 1 ? [{ ...line, quantity: line.quantity - 1 }, ...rest] : rest;
  return lines.length ? { ...copy, lines } : [];
}

/**
 * The copies that are neither printed nor given up by the person. They are noted on the device, so that a reload or a
 * crash does not take them along.
 */
export class OwedDockets {
  private readonly run = new AppRun();
  private readonly noted: StoredList<Owed>;

  constructor(storage: DeviceStorage) {
    this.noted = new StoredList(storage, deviceKeys.owedDockets as StorageKey<Owed[]>);
  }

  async note(copies: DocketCopy[]) {
    if (copies.length) await this.change(owed => [...owed, ...copies.map(copy => ({ ...copy, run: this.run.name }))]);
  }

  settle({ id }: DocketCopy) {
    void this.change(owed => owed.filter(copy => copy.id !== id));
  }

  /** Nobody answers for it any more, so `inherit` gives it, also to this run. */
  abandon({ id }: DocketCopy) {
    return this.change(owed => owed.map(copy => (copy.id === id ? { ...copy, run: '' } : copy)));
  }

  /** They come out line by line, one for each unit. */
  settleSticker({ id }: DocketCopy) {
    void this.change(owed => owed.flatMap(copy => (copy.id === id ? withoutFirstUnit(copy) : copy)));
  }

  /** Takes over what runs that have ended still owe a shop, oldest first. */
  async inherit(shopkey: string | null): Promise<DocketCopy[]> {
    const isElsewhere = await this.run.elsewhere();
    let orphans: Owed[] = [];
    await this.change(owed => {
      orphans = owed.filter(copy => copy.shopkey === shopkey && copy.run !== this.run.name && !isElsewhere(copy.run));
      return owed.map(copy => (orphans.includes(copy) ? { ...copy, run: this.run.name } : copy));
    });
    return orphans;
  }

  /** Never fails: a full storage must not stop the kitchen's printing. */
  private async change(edit: (owed: Owed[]) => Owed[]) {
    await this.noted.change(edit).catch(error => console.warn('Waiting dockets would not outlast a reload.', error));
  }
}
