import { Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, Turns, unlessSilent } from '#platform';
import { type BillDocket, isCurrentBill, isPaid, isSameTable, orderPath, OrderState, type TempBill, tempBillPath } from '#records';
import { listsOf } from '#records/bills';

type Table = number | string;

const isOfShop = (saved: TempBill, shopkey: string) => (saved.tbldata?.[0]?.detail?.shopkey ?? shopkey) === shopkey;

const isOfTable = (saved: TempBill, shopkey: string, table: Table) => isOfShop(saved, shopkey) && isSameTable(saved.tableno, table);

/** It was made of at least one of the docket's orders. An older one that names no orders passes. */
export function isOfDocket(saved: TempBill, docket: BillDocket): boolean {
  const own = saved.tbldata?.[0];
  if (!own || !isOfShop(saved, docket.detail.shopkey)) return false;
  if (saved.tableno != null && !own.ordernoArr) return true;
  const { orderkeyArr, ordernoArr } = listsOf(docket);
  // Two orders may have the same number.
  if (own.orderkeyArr?.length && orderkeyArr.length) return own.orderkeyArr.some(orderkey => orderkeyArr.includes(orderkey));
  return listsOf(own).ordernoArr.some(orderno => ordernoArr.includes(orderno));
}

/** It belongs to the docket whatever table it names: it has none, or another device has moved all its orders there. */
export function goesWithDocket(saved: TempBill, docket: BillDocket): boolean {
  if (saved.tableno == null) return isOfDocket(saved, docket);
  const own = saved.tbldata?.[0]?.orderkeyArr;
  return !!own?.length && own.every(orderkey => docket.orderkeyArr?.includes(orderkey));
}

const atTable = (saved: TempBill, tableno: Table): TempBill => ({
  ...saved,
  after: undefined,
  tableno,
  tbldata: saved.tbldata.map(docket => ({ ...docket, detail: { ...docket.detail, tableno: Number(tableno) } })),
});

const warn = (error: unknown) => console.warn('A saved bill was left as it is.', error);

/** Bills that are paid in part: one for each table, on this device or on the server, and on this device those without a table. */
@Injectable({ providedIn: 'root' })
export class SavedBills {
  private readonly turns = new Turns();

  constructor(
    private readonly gv: GlobalVarService,
    private readonly db: Database,
    private readonly storage: DeviceStorage,
  ) {}

  get areOnServer() {
    return this.gv.shoptemp?.data.POS_options?.tempbilllocation === 'server';
  }

  /** The table's saved bill, wherever the shop keeps them. Never fails. */
  async find(shopkey: string, table: Table): Promise<TempBill | undefined> {
    if (this.areOnServer) return this.onServer(shopkey, table);
    return (await this.onDevice(shopkey)).find(saved => isSameTable(saved.tableno, table));
  }

  /** Follows the dockets to another table, and takes the place of what an earlier party has left there. Never fails. */
  async move(shopkey: string, to: Table, from: Table) {
    if (isSameTable(to, from)) return;
    const isMoving = (saved: TempBill) => isOfTable(saved, shopkey, from);
    await this.rewrite(list =>
      list.some(isMoving)
        ? list.flatMap(saved => (isMoving(saved) ? atTable(saved, to) : isOfTable(saved, shopkey, to) ? [] : saved))
        : list,
    ).catch(warn);

    const saved = this.areOnServer && (await this.onServer(shopkey, from));
    if (!saved) return;
    await this.db
      .batch(writes => {
        writes.set(tempBillPath(shopkey, to), atTable(saved, to));
        writes.delete(tempBillPath(shopkey, from));
      })
      .catch(warn);
  }

  /** Its orders have left their table for a place that cannot keep it, so this device does. Never fails. */
  async detach(shopkey: string, saved: TempBill) {
    const { tableno } = saved;
    if (tableno != null) await this.keepOnDevice({ ...saved, tableno: null }).then(() => this.drop(shopkey, tableno), warn);
  }

  /** From both places, whichever the shop uses now. The server is not waited for. Never fails. */
  async drop(shopkey: string, ...tables: Table[]) {
    this.db.batch(writes => tables.forEach(table => writes.delete(tempBillPath(shopkey, table)))).catch(warn);
    await this.rewrite(list => list.filter(saved => !tables.some(table => isOfTable(saved, shopkey, table)))).catch(warn);
  }

  /** The shop's entries. Those that have expired are removed. */
  async onDevice(shopkey: string): Promise<TempBill[]> {
    return (await this.rewrite(list => list).catch(() => [])).filter(saved => isOfShop(saved, shopkey));
  }

  /** In place of the table's entry, and of any other for the same orders; a draft only in place of a draft. Fails when the device is full. */
  async keepOnDevice(entry: TempBill) {
    const [docket] = entry.tbldata;
    const isReplaced = (saved: TempBill) =>
      (entry.tableno != null && isOfTable(saved, docket.detail.shopkey, entry.tableno)) ||
      (!saved.draftOf === !entry.draftOf && goesWithDocket(saved, docket));
    await this.rewrite(list => [...list.filter(saved => !isReplaced(saved)), { ...entry, loaction: 'storage' }]);
  }

  /** The access rules turn away an entry that has missed another till's. What `joined` makes of the two is then stored instead. */
  keepOnServer(entry: TempBill & { tableno: Table }, after: TempBill | undefined, joined: (stored: TempBill) => Partial<TempBill>) {
    const path = tempBillPath(entry.tbldata[0].detail.shopkey, entry.tableno);
    const join = async () => {
      const isStored = await this.db.transaction(async transaction => {
        const stored = await transaction.get(path);
        const current = stored && isCurrentBill(stored, Date.now()) ? stored : undefined;
        const isOwn = !!current && isOfDocket(current, entry.tbldata[0]);
        if (current && !isOwn && (await this.isOpen(current))) return false;
        // Without `after`: a save that comes in between has the transaction start over, where the rules would turn it away.
        transaction.set(path, { ...entry, ...(isOwn && joined(current)), location: 'server' });
        return true;
      });
      // The table's place holds the payments of its other orders.
      if (!isStored) await this.keepOnDevice({ ...entry, tableno: null });
    };
    const saved = { ...entry, after: after?.saveddate.time ?? null, location: 'server' as const };
    return this.db.batch(writes => writes.set(path, saved), join);
  }

  /** Some of its orders may still be paid. Never fails. */
  async isOpen({ tbldata: [docket] }: TempBill): Promise<boolean> {
    const reading = listsOf(docket).orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)));
    const orders = await Promise.all(reading).catch(warn);
    return !orders?.length || orders.some(order => order && !isPaid(order) && order.detail.state !== OrderState.cancelled);
  }

  /** The entries on this device that go with the docket. Never fails. */
  async dropOf(docket: BillDocket) {
    await this.rewrite(list => list.filter(saved => !goesWithDocket(saved, docket))).catch(warn);
  }

  /** Never fails. */
  async dropDraft(docket: BillDocket) {
    await this.rewrite(list => list.filter(saved => !saved.draftOf || !isOfDocket(saved, docket))).catch(warn);
  }

  private async onServer(shopkey: string, table: Table) {
    const saved = await unlessSilent(this.db.current(tempBillPath(shopkey, table))).catch(warn);
    return saved && isCurrentBill(saved, Date.now()) ? saved : undefined;
  }

  private rewrite(edit: (list: TempBill[]) => TempBill[]): Promise<TempBill[]> {
    return this.turns.take('device', async () => {
      const stored = await this.storage.get(deviceKeys.savedbill);
      const before = Array.isArray(stored) ? stored : [];
      const after = edit(before.filter(saved => isCurrentBill(saved, Date.now())));
      if (after.length !== before.length || after.some((saved, at) => saved !== before[at]))
        await this.storage.set(deviceKeys.savedbill, after);
      return after;
    });
  }
}
