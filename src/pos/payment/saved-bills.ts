import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, StoredList, unlessSilent } from '#platform';
import { type BillDocket, isCurrentBill, isSameTable, orderPath, type TempBill, tempBillPath } from '#records';
import { isUnpaid, listsOf } from '#records/bills';

type Table = number | string;

/** What a saved bill is read for. */
export type Prices = Pick<TempBill, 'tbldata' | 'bill'> & Partial<TempBill>;

const isOfShop = (saved: Prices, shopkey: string) => (saved.tbldata?.[0]?.detail?.shopkey ?? shopkey) === shopkey;

const isOfTable = (saved: TempBill, shopkey: string, table: Table) => isOfShop(saved, shopkey) && isSameTable(saved.tableno, table);

/** It was made of at least one of the docket's orders. An older one that names no orders passes. */
export function isOfDocket(saved: Prices, docket: BillDocket): boolean {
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
  tableno,
  tbldata: saved.tbldata.map(docket => ({ ...docket, detail: { ...docket.detail, tableno: Number(tableno) } })),
});

const warn = (error: unknown) => console.warn('A saved bill was left as it is.', error);

/**
 * What staff have made of the prices and splits of bills that are yet to be completed: one for each table, on this device or on the server,
 * and on this device those without a table. Their money is in `FreeTenders`.
 */
@Injectable({ providedIn: 'root' })
export class SavedBills {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly stored = new StoredList(inject(DeviceStorage), deviceKeys.savedbill, saved => isCurrentBill(saved, Date.now()));

  /** The table's saved bill, also when the shop kept them elsewhere at that time. Never fails. */
  async find(shopkey: string, table: Table): Promise<TempBill | undefined> {
    const onServer = () => this.onServer(shopkey, table);
    const onDevice = async () => (await this.onDevice(shopkey)).find(saved => isSameTable(saved.tableno, table));
    const areOnServer = this.gv.shoptemp?.data.POS_options?.tempbilllocation === 'server';
    const [first, second] = areOnServer ? [onServer, onDevice] : [onDevice, onServer];
    return (await first()) ?? second();
  }

  /** Follows the dockets to another table, which an earlier party's entry leaves to it. Never fails. */
  async move(shopkey: string, to: Table, from: Table) {
    if (isSameTable(to, from)) return;
    const isMoving = (saved: TempBill) => isOfTable(saved, shopkey, from);
    await this.stored
      .change(list =>
        list.some(isMoving)
          ? list.map(saved => (isMoving(saved) ? atTable(saved, to) : isOfTable(saved, shopkey, to) ? { ...saved, tableno: null } : saved))
          : list,
      )
      .catch(warn);

    const saved = await this.onServer(shopkey, from);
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
    await this.stored.change(list => list.filter(saved => !tables.some(table => isOfTable(saved, shopkey, table)))).catch(warn);
  }

  /** The shop's entries. Those that have expired are removed. */
  async onDevice(shopkey: string): Promise<TempBill[]> {
    return (await this.stored.read().catch(() => [])).filter(saved => isOfShop(saved, shopkey));
  }

  /** In place of any other for the same orders. An earlier party's entry leaves the table to it. Fails when the device is full. */
  async keepOnDevice(entry: TempBill) {
    const [docket] = entry.tbldata;
    const isAtTable = (saved: TempBill) => entry.tableno != null && isOfTable(saved, docket.detail.shopkey, entry.tableno);
    const isReplaced = (saved: TempBill) => (isAtTable(saved) ? isOfDocket : goesWithDocket)(saved, docket);
    const kept = (list: TempBill[]) =>
      list.flatMap(saved => (isReplaced(saved) ? [] : isAtTable(saved) ? { ...saved, tableno: null } : saved));
    await this.stored.change(list => [...kept(list), { ...entry, loaction: 'storage' }]);
  }

  /** The access rules turn it away when another till has changed the prices or splits later. Those hold then, and this till is told. */
  async keepOnServer(entry: TempBill & { tableno: Table }, overtaken?: (by: TempBill) => void) {
    const [docket] = entry.tbldata;
    const path = tempBillPath(docket.detail.shopkey, entry.tableno);
    await this.db.batch(
      writes => writes.set(path, { ...entry, location: 'server' }),
      async error => {
        const stored = await this.onServer(docket.detail.shopkey, entry.tableno);
        if (!stored?.priced || stored.priced <= (entry.priced ?? 0)) throw error;
        overtaken?.(stored);
      },
    );
    await this.dropOf(docket);
  }

  /** The docket's orders are paid. Never fails. */
  async close(docket: BillDocket) {
    const { shopkey, tableno } = docket.detail;
    await this.dropOf(docket);
    const saved = tableno ? await this.onServer(shopkey, tableno) : undefined;
    if (saved && isOfDocket(saved, docket)) await this.db.delete(tempBillPath(shopkey, tableno!)).catch(warn);
  }

  /** Some of its orders may still be paid. Never fails. */
  async isOpen({ tbldata: [docket] }: Pick<TempBill, 'tbldata'>): Promise<boolean> {
    const reading = listsOf(docket).orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)));
    const orders = await Promise.all(reading).catch(warn);
    return !orders?.length || orders.some(isUnpaid);
  }

  /** The entries on this device that go with the docket. Never fails. */
  async dropOf(docket: BillDocket) {
    await this.stored.change(list => list.filter(saved => !goesWithDocket(saved, docket))).catch(warn);
  }

  /** Staff place the order from its entry after all. Gives back what offers its payment again when the order is refused. Neither fails. */
  async notePlaced(shopkey: string, orderno: string) {
    const isIts = ({ unplaced, tbldata }: TempBill) =>
      unplaced && tbldata[0].detail.shopkey === shopkey && tbldata[0].orderinfo.orderno === orderno;
    let before: TempBill[] = [];
    await this.stored
      .change(list => {
        before = list.filter(isIts);
        return list.filter(saved => !isIts(saved));
      })
      .catch(warn);
    return () => this.stored.change(list => [...list, ...before]).catch(warn);
  }

  /** Never fails. */
  async onServer(shopkey: string, table: Table): Promise<TempBill | undefined> {
    const saved = await unlessSilent(this.db.current(tempBillPath(shopkey, table))).catch(warn);
    return saved && isCurrentBill(saved, Date.now()) ? saved : undefined;
  }
}
