import { Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, Turns, unlessSilent } from '#platform';
import {
  type BillDocket,
  type DocPath,
  isCurrentBill,
  isPaid,
  isSameTable,
  moneyText,
  type Order,
  orderPath,
  OrderState,
  type PaidEntry,
  type SubBill,
  sumOf,
  type TempBill,
  tempBillPath,
} from '#records';
import { billsOfOrders, holdsPayments, keptOf, listsOf, subBillsOf } from '#records/bills';
import { Messages } from '#ui';
import type { Conflicts } from './payatshop/rules/merge';

type Table = number | string;

/** The time also names the entry, so a random part of a millisecond keeps two tills from saving at the same one. */
export function savedNow(): TempBill['saveddate'] {
  const date = new Date();
  return { date, time: date.getTime() + Math.random() };
}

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

/** All that is left of the bill that was saved at that time, or of a later one that went on from it: another till has reset it. */
export const isResetOf = (stored: TempBill | undefined, time = 0) => !!stored && !stored.saveddate && !!stored.holds?.includes(time);

const seatOf = ({ orderinfo, detail }: Order) => ({ tableno: detail.tableno ?? null, pickup: orderinfo.pickup });
type Seat = ReturnType<typeof seatOf>;

export const isUnpaid = (order: Order | undefined): order is Order =>
  !!order && !isPaid(order) && order.detail.state !== OrderState.cancelled;

const atTable = (saved: TempBill, tableno: Table): TempBill => ({
  ...saved,
  after: undefined,
  tableno,
  tbldata: saved.tbldata.map(docket => ({ ...docket, detail: { ...docket.detail, tableno: Number(tableno) } })),
});

/** For staff who were paid for these orders without hearing of it. */
export const unbilledText = (amount: number, ordernoArr: string[]) =>
  `${moneyText(amount)} was taken for #${ordernoArr.join(', #')} that is not on the bill, because it was paid on another device. If the guests have paid twice, please give it back.`;

export const cancelledText: typeof unbilledText = (amount, ordernoArr) =>
  `${moneyText(amount)} was taken for #${ordernoArr.join(', #')}, which another device has cancelled. Please check that the guests have got it back.`;

/** The others are only charged with their bill. */
export const isTaken = ({ type }: PaidEntry) => type !== 'GiftCard' && type !== 'Voucher';

const warn = (error: unknown) => console.warn('A saved bill was left as it is.', error);

/** Bills that are paid in part: one for each table, on this device or on the server, and on this device those without a table. */
@Injectable({ providedIn: 'root' })
export class SavedBills {
  private readonly turns = new Turns();

  constructor(
    private readonly gv: GlobalVarService,
    private readonly db: Database,
    private readonly storage: DeviceStorage,
    private readonly messages: Messages,
  ) {}

  get areOnServer() {
    return this.gv.shoptemp?.data.POS_options?.tempbilllocation === 'server';
  }

  /** The table's saved bill, also when the shop kept them elsewhere at that time. Never fails. */
  async find(shopkey: string, table: Table): Promise<TempBill | undefined> {
    const onServer = () => this.onServer(shopkey, table);
    const onDevice = async () => (await this.onDevice(shopkey)).find(saved => !saved.unsentOf && isSameTable(saved.tableno, table));
    const [first, second] = this.areOnServer ? [onServer, onDevice] : [onDevice, onServer];
    return (await first()) ?? second();
  }

  /** Follows the dockets to another table, which an earlier party's entry leaves to it. Never fails. */
  async move(shopkey: string, to: Table, from: Table) {
    if (isSameTable(to, from)) return;
    const isMoving = (saved: TempBill) => isOfTable(saved, shopkey, from);
    await this.rewrite(list =>
      list.some(isMoving)
        ? list.map(saved => (isMoving(saved) ? atTable(saved, to) : isOfTable(saved, shopkey, to) ? { ...saved, tableno: null } : saved))
        : list,
    ).catch(warn);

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
    await this.rewrite(list => list.filter(saved => !tables.some(table => isOfTable(saved, shopkey, table)))).catch(warn);
  }

  /** The shop's entries. Those that have expired are removed. */
  async onDevice(shopkey: string): Promise<TempBill[]> {
    return (await this.rewrite(list => list).catch(() => [])).filter(saved => isOfShop(saved, shopkey));
  }

  /**
   * In place of any other for the same orders; a draft only in place of a draft. An earlier party's entry leaves the table to it, but its
   * money still counts for its own orders. Fails when the device is full.
   */
  async keepOnDevice(entry: TempBill) {
    const [docket] = entry.tbldata;
    const isAtTable = (saved: TempBill) => entry.tableno != null && isOfTable(saved, docket.detail.shopkey, entry.tableno);
    const isReplaced = (saved: TempBill) =>
      isAtTable(saved) ? isOfDocket(saved, docket) : !saved.draftOf === !entry.draftOf && goesWithDocket(saved, docket);
    const kept = (list: TempBill[]) =>
      list.flatMap(saved => (isReplaced(saved) ? [] : isAtTable(saved) ? { ...saved, tableno: null } : saved));
    await this.rewrite(list => [...kept(list), { ...entry, loaction: 'storage' }]);
  }

  /**
   * In place of the table's entry that it went on from, whose sub-bills were `base`. The access rules turn it away when it has missed
   * another till's, and the two are then joined. This device keeps it too until the server has it.
   */
  async keepOnServer(entry: TempBill & { tableno: Table }, before: TempBill | undefined, base: SubBill[]) {
    const [docket] = entry.tbldata;
    const path = tempBillPath(docket.detail.shopkey, entry.tableno);
    const after = before?.saveddate.time ?? null;
    // What is left of a discarded one has no time, so it counts as none, and the next save goes on from nothing.
    const sent: Partial<TempBill> = entry.bill.length ? { ...entry, after, location: 'server' } : { after, holds: entry.holds };
    const unsent = { ...entry, unsentOf: base };
    let isPaid = false;
    const outcome = await this.db.batch(
      writes => writes.set<Partial<TempBill>>(path, sent),
      async () => (isPaid = !!(await this.join(unsent))),
    );
    // What only this device held has gone into the entry, which may have had to stay here itself.
    const isEarlier = (saved: TempBill) => saved.saveddate.time !== entry.saveddate.time && !saved.draftOf && !saved.unsentOf;
    const isHeld = (saved: TempBill) => isEarlier(saved) && goesWithDocket(saved, docket);
    const isOwed = isPaid || outcome === 'queued';
    await this.rewrite(list => [...list.filter(saved => !isHeld(saved)), ...(isOwed ? [unsent] : [])]).catch(warn);
    if (isOwed) void this.deliver(docket.detail.shopkey);
  }

  /**
   * Takes `known` off the server, but not what another till has saved there since. `entry` is the bill as it is without it. The server is
   * not waited for. Never fails.
   */
  discard(entry: TempBill & { tableno: Table }, known: TempBill) {
    this.keepOnServer({ ...entry, bill: [] }, known, known.bill).catch(warn);
  }

  /** Sees to it that the server gets what was saved without a connection, also before the app ended. Never fails. */
  deliver(shopkey: string) {
    const unsent = async () => (await this.onDevice(shopkey)).filter(saved => saved.unsentOf);
    const deliverAll = async () => {
      if (!(await unsent()).length) return;
      await this.db.delivered();
      for (const entry of await unsent()) await this.deliverEntry(entry).catch(warn);
    };
    return this.turns.take('delivery', deliverAll).catch(warn);
  }

  private async deliverEntry(entry: TempBill) {
    const unbilled = await this.join(entry);
    if (unbilled) await this.tellUnbilled(unbilled);
    await this.rewrite(list => list.filter(saved => !saved.unsentOf || saved.saveddate.time !== entry.saveddate.time));
    if (await this.isOpen(entry)) return;
    await this.close(entry.tbldata[0]);
    await this.tellTakenOff(entry, entry.unsentOf!);
  }

  /**
   * The docket has been paid. Staff are told what another till has saved for it that came too late for its bill, which went on from the
   * sub-bills `known`, saved at `knownTime`. Never fails.
   */
  async close(docket: BillDocket, known: SubBill[] = [], knownTime?: number) {
    const { shopkey, tableno } = docket.detail;
    try {
      // Its guests may have been moved since.
      const orders = await Promise.all(listsOf(docket).orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey))));
      const tables = [tableno, ...orders.flatMap(order => [order?.detail.tableno, order?.detail.tablenowas])];
      for (const table of new Set(tables.flatMap(named => named ?? []))) {
        if (!this.areOnServer && !(await this.onServer(shopkey, table))) continue;
        const path = tempBillPath(shopkey, table);
        const saved = await this.take(path, docket);
        // What it took would otherwise count once more when the table's other orders are checked out offline.
        if (saved) await this.db.learn(path);
        if (saved && holdsPayments(saved.bill)) await this.tellUnbilled(saved, known);
        // Only one that went on from `known` lacks payments because they were taken off.
        if (saved?.holds?.includes(knownTime!)) await this.tellTakenOff(saved, known);
      }
    } catch (error) {
      warn(error);
    }
  }

  private take(path: DocPath<TempBill>, docket: BillDocket) {
    return this.db.transaction(async transaction => {
      const saved = await transaction.get(path);
      if (!saved || !isOfDocket(saved, docket)) return undefined;
      transaction.delete(path);
      return saved;
    });
  }

  /** Staff are told of payments that one till has taken off the sub-bills `before`, while another completed the bill with them. Never fails. */
  async tellTakenOff({ bill, tbldata: [docket] }: Pick<TempBill, 'bill' | 'tbldata'>, before: SubBill[]) {
    try {
      const { nameOf, paymentsBeyond } = await import('./payatshop/rules/merge');
      const takenOff = paymentsBeyond(bill, before).map(nameOf);
      if (!takenOff.length) return;
      const billed = (await this.billsOf(docket)).flatMap(({ paid = [] }) => paid);
      const amount = sumOf(
        billed.filter(entry => takenOff.includes(nameOf(entry))),
        keptOf,
      );
      if (!amount) return;
      const numbers = `#${listsOf(docket).ordernoArr.join(', #')}`;
      const stays = `${moneyText(amount)} was taken off ${numbers}, but is still on the bill, because it was paid on another device.`;
      this.tell('Please check this payment', `${stays} If the guests have got it back, they still owe it.`);
    } catch (error) {
      warn(error);
    }
  }

  /** Staff are told of what it holds that is neither on a stored bill nor among the sub-bills `known`, and this device forgets it. */
  async giveUp(saved: TempBill, known: SubBill[], textOf: typeof unbilledText) {
    await this.tellUnbilled({ ...saved, bill: saved.bill.map(part => ({ ...part, paid: part.paid?.filter(isTaken) })) }, known, textOf);
    // Another of these orders may be on an entry that still counts.
    await this.rewrite(list => list.filter(({ saveddate }) => saveddate.time !== saved.saveddate.time)).catch(warn);
  }

  /** Staff have heard of the money that was saved at these times. The board has yet to see to its gift cards. Never fails. */
  async leaveGiftcards(times: number[]) {
    const cardsOf = (saved: TempBill) => {
      const bill = saved.bill.map(part => ({ ...part, paid: part.paid?.filter(({ type }) => type === 'GiftCard') }));
      return holdsPayments(bill) ? { ...saved, unsentOf: undefined, bill } : [];
    };
    await this.rewrite(list => list.flatMap(saved => (times.includes(saved.saveddate.time) ? cardsOf(saved) : saved))).catch(warn);
  }

  private async billsOf(docket: BillDocket) {
    const bills = await this.db.list(billsOfOrders(docket.detail.shopkey, listsOf(docket).orderkeyArr), { serverOnly: true });
    return subBillsOf(bills);
  }

  private async tellUnbilled({ bill, tbldata: [docket] }: TempBill, known: SubBill[] = [], textOf = unbilledText) {
    const { paymentsBeyond } = await import('./payatshop/rules/merge');
    const unbilled = paymentsBeyond([...known, ...(await this.billsOf(docket))], bill);
    const amount = sumOf(unbilled, keptOf);
    if (amount) this.tell('Please check this payment', textOf(amount, listsOf(docket).ordernoArr));
  }

  private tell(header: string, message: string) {
    void this.messages.alert({ header, message, backdropDismiss: false });
  }

  /**
   * Puts an entry beside what other tills have saved since, at the table where its guests are now. Gives it back when the next guests
   * have taken its place and its own orders are paid: nobody would open it again.
   */
  private async join({ unsentOf: base = [], ...saved }: TempBill) {
    const { joinedSaves, refundedTwice, timesOf, withoutReset } = await import('./payatshop/rules/merge');
    const [docket] = saved.tbldata;
    const { shopkey } = docket.detail;
    const seat = await this.movedTo(docket, path => this.db.current(path));
    const table = !seat ? saved.tableno : seat.pickup === 'dinein' ? seat.tableno : null;
    const entry = seat && table != null ? atTable(saved, table) : saved;
    const path = table != null ? tempBillPath(shopkey, table) : undefined;
    const former = seat && saved.tableno != null ? tempBillPath(shopkey, saved.tableno) : undefined;

    const { unplaced, conflicts } = await this.db.transaction(async transaction => {
      const [stored, left] = await Promise.all([path && transaction.get(path), former && transaction.get(former)]);
      const current = stored && isCurrentBill(stored, Date.now()) ? stored : undefined;
      const own = [current, left].flatMap(other => (other && isOfDocket(other, docket) ? other : []));
      const conflicts: Conflicts = { unbooked: [], isPriceContested: false };
      const isReset = (time?: number) => [stored, left].some(other => isResetOf(other, time));
      // It had arrived, which this device never heard.
      if (isReset(saved.saveddate.time)) return { conflicts };
      const mine = isReset(saved.holds?.at(-1)) ? withoutReset(entry, base, savedNow()) : entry;
      const joined = own.reduce((one, other) => joinedSaves(base, one, other, savedNow(), conflicts), mine);
      if (former && left && own.includes(left)) transaction.delete(former);
      // It was discarded, and no other till has taken anything.
      if (!saved.bill.length && !holdsPayments(joined.bill)) {
        // The other till's open page learns from it that its payments were reset.
        if (path && current && own.includes(current)) transaction.set<Partial<TempBill>>(path, { holds: timesOf(joined) });
        return { conflicts };
      }
      // The table's place holds the payments of its other orders.
      if (!path || table == null || (current && !own.includes(current) && (await this.isOpen(current))))
        return { unplaced: joined, conflicts };
      // Without `after`: a save that comes in between has the transaction start over, where the rules would turn it away.
      if (joined !== current) transaction.set(path, { ...atTable(joined, table), location: 'server' });
      return { conflicts };
    });
    const { unbooked, isPriceContested } = conflicts;
    if (unbooked.length) this.tell('Refund not booked', refundedTwice(docket, unbooked, true));
    const numbers = `#${listsOf(docket).ordernoArr.join(', #')}`;
    const contested = `Another device has changed the total of ${numbers} too. Only the later change holds.`;
    if (isPriceContested) this.tell('Please check this bill', contested);
    if (!unplaced || !(await this.isOpen(unplaced))) return unplaced;
    await this.keepOnDevice({ ...unplaced, tableno: null });
    return undefined;
  }

  /** Where the docket's guests have been moved. An order that was paid, cancelled or cleared by itself has left them. Never fails. */
  async movedTo(docket: BillDocket, read = (path: DocPath<Order>) => this.db.cached(path)): Promise<Seat | undefined> {
    const reading = listsOf(docket).orderkeyArr.map(orderkey => read(orderPath(orderkey)).catch(() => undefined));
    const seats = (await Promise.all(reading)).filter(isUnpaid).map(seatOf);
    const taken = seats.filter(({ tableno, pickup }) => tableno !== null || pickup !== 'dinein');
    const own = seatOf(docket);
    return taken.some(({ tableno, pickup }) => isSameTable(tableno, own.tableno) && pickup === own.pickup) ? undefined : taken[0];
  }

  /** Some of its orders may still be paid. Never fails. */
  async isOpen({ tbldata: [docket] }: Pick<TempBill, 'tbldata'>): Promise<boolean> {
    const reading = listsOf(docket).orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)));
    const orders = await Promise.all(reading).catch(warn);
    return !orders?.length || orders.some(isUnpaid);
  }

  /** The entries on this device that go with the docket, or were saved at these times. Never fails. */
  async dropOf(docket: BillDocket, times: number[] = []) {
    await this.rewrite(list => list.filter(saved => !goesWithDocket(saved, docket) && !times.includes(saved.saveddate.time))).catch(warn);
  }

  /**
   * Staff place the order from its entry after all, so what was paid for it waits for its next checkout. Gives back what undoes that when
   * the order is refused. Neither fails.
   */
  async notePlaced(shopkey: string, orderno: string, orderkey: string) {
    const isIts = ({ unplaced, tbldata }: TempBill) =>
      unplaced && tbldata[0].detail.shopkey === shopkey && tbldata[0].orderinfo.orderno === orderno;
    const asPlaced = (saved: TempBill): TempBill => ({
      ...saved,
      unplaced: undefined,
      tbldata: saved.tbldata.map(docket => ({ ...docket, orderkey, orderkeyArr: [orderkey] })),
    });
    let before: TempBill[] = [];
    await this.rewrite(list => {
      before = list.filter(isIts);
      return list.map(saved => (isIts(saved) ? asPlaced(saved) : saved));
    }).catch(warn);
    const asBefore = (saved: TempBill) => before.find(({ saveddate }) => saveddate.time === saved.saveddate.time) ?? saved;
    return () => this.rewrite(list => list.map(asBefore)).catch(warn);
  }

  /** Never fails. */
  async dropDraft(docket: BillDocket) {
    await this.rewrite(list => list.filter(saved => !saved.draftOf || !isOfDocket(saved, docket))).catch(warn);
  }

  /** Never fails. */
  async onServer(shopkey: string, table: Table): Promise<TempBill | undefined> {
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
