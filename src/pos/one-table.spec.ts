// Two waiters, a kitchen station and a till work on one table in random order, each on what it last saw, on and off the network.
import { expect, it, onTestFinished, vi } from 'vitest';
import type { WriteOutcome } from '#platform';
import { type Docket, docketOf, OrderLines, OrderProgress, tableBillDocket } from '#pos/orders';
import { BillOrderHelper } from './payment/bill-order-helper';
import { type Bill, fieldChange, lineKey, LineState, type Order, orderPath } from '#records';
import { BillOutdated } from '#records/bills';
import { adding, cancelling, LineChangeRefused, type LineEdit, reworking, withLineIds } from '#records/line-changes';
import { activeLines } from '#records/lines';
import { deviceOn, line, order, projectWith, shop, type TestProject } from '#testing';
import { storeMoves } from './board/orderrecords/moves/store-move';
import { seatAt, toSeat } from './board/orderrecords/tables/seating';

/** Sittings run side by side on the same four devices, so that one waits for none of the others' retries. */
const SITTINGS = 40;
/**
 * Each round draws anew who is connected, so a change queued in one round can arrive in a later
 * one, after others have moved on.
 */
const ROUNDS = 4;
/** A table that is merged into another, of which the devices do not know. */
const MERGED = 3;

/** Whole numbers below a bound, the same ones for the same seed. */
function dice(seed: number) {
  let state = Math.imul(seed, 0x9e3779b1);
  // `>>> 0` keeps the state an unsigned 32-bit number, so the quotient stays below 1 and the
  // result below the bound. A bound of 0 gives 0, so `oneOf` yields undefined for an empty list.
  return (bound: number) => Math.floor(((state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 2 ** 32) * bound);
}

/** A change of one dish that was not refused on the spot. */
interface Deed {
  kind: 'add' | 'cancel' | 'remove' | 'ready';
  orderkey: string;
  dish: string;
  outcome: WriteOutcome;
  by: Staff;
}

/** Two orders on one table. Every dish has a name of its own. */
class Sitting {
  readonly orderkeys: string[];
  readonly deeds: Deed[] = [];
  readonly roll: (bound: number) => number;
  /**
   * Shared by both orders, so the first is placed with Dish 1 to 3 and the second with Dish 4 to
   * 6. The checks tell dishes apart by name alone.
   */
  private dishes = 0;

  constructor(readonly seed: number) {
    this.orderkeys = [`${seed}a`, `${seed}b`];
    this.roll = dice(seed);
  }

  newDish = () => line({ menuname: `Dish ${++this.dishes}` });
  oneOf = <T>(list: readonly T[]): T | undefined => list[this.roll(list.length)];
}

/**
 * Resolves once the device has seen every order, so `sees` finds a docket for each key. Later
 * snapshots replace the docket.
 */
async function staffOn(project: TestProject, uid: string, sittings: Sitting[]) {
  const device = await deviceOn(project, { uid });
  const dockets = new Map<string, Docket>();
  const follow = (key: string) =>
    new Promise((next, error) =>
      device.db.watchDoc<Order>(orderPath(key), { next: data => next(dockets.set(key, docketOf(key, data!))), error }),
    );
  await Promise.all(sittings.flatMap(({ orderkeys }) => orderkeys.map(follow)));
  /** The orders of which it was told that a queued change was turned away. */
  const warned = new Set<string>();
  device.db.refusedLater.subscribe(({ paths }) => paths.forEach(path => warned.add(path)));
  return { device, db: device.db, warned, sees: ({ orderkeys }: Sitting) => orderkeys.map(key => dockets.get(key)!) };
}
type Staff = Awaited<ReturnType<typeof staffOn>>;

/** Throws its dice at once, and gives what is then to be done. */
type Role = (by: Staff, sitting: Sitting, seen: Docket[]) => (() => Promise<unknown>) | undefined;

/**
 * All dice are thrown whichever action comes out, so a turn uses up four throws and one dish name.
 */
const waits: Role = (by, sitting, seen) => {
  const { orderkey, detail } = sitting.oneOf(seen)!;
  const lines = withLineIds(detail.item);
  const [picked, added, table] = [sitting.oneOf(lines), sitting.newDish(), 1 + sitting.roll(9)];
  // The deed is noted only after `change` has resolved. A change refused on the spot throws before
  // that, and is not looked for in the stored order.
  const change = (kind: Deed['kind'], dish: string, edit: LineEdit) => async () => {
    const { outcome } = await by.device.get(OrderLines).change(orderkey, { lines: edit });
    sitting.deeds.push({ kind, orderkey, dish, outcome, by });
  };
  const action = sitting.oneOf(['add', 'add', 'cancel', 'remove', 'move'] as const);
  // Both orders are moved as last seen, away from the table of the one picked. An order without a
  // table is left alone.
  if (action === 'move')
    return detail.tableno ? () => storeMoves(by.db, seen, toSeat(seatAt(table, undefined), detail.tableno!)) : undefined;
  // An order with no lines left has nothing to cancel or remove, so it gets the new dish instead.
  if (action === 'add' || !picked) return change('add', added.menuname, adding([added]));
  if (action === 'cancel') return change(action, picked.menuname, cancelling([picked.lineId], { canceled: 'outstock' }));
  return change('remove', picked.menuname, reworking(lines, lines.toSpliced(lines.indexOf(picked), 1)));
};

const cooks: Role = (by, sitting, seen) => {
  const docket = sitting.oneOf(seen)!;
  const position = sitting.roll(docket.detail.item.length);
  const dish = docket.detail.item[position]?.menuname;
  if (!dish) return undefined;
  return async () => {
    // States are kept by position, not by dish: once an earlier line is removed, the dish at
    // position 2 stands at 1. A mark made from an old docket could hit its neighbour, so
    // `markLines` gets the docket that the position was read from.
    const ready = fieldChange<Order>(`itemstate.${lineKey(position)}`, LineState.ready);
    const outcome = await by.device.get(OrderProgress).markLines(docket, ready);
    sitting.deeds.push({ kind: 'ready', orderkey: docket.orderkey, dish, outcome, by });
  };
};

const takesPayment: Role = (by, sitting, seen) => {
  const unpaid = seen.filter(docket => !docket.orderinfo.paid);
  if (!unpaid.length || sitting.roll(2)) return undefined;
  const clears = !sitting.roll(2) && { kitchen: !sitting.roll(2), halls: [] };
  // The bill is made up from what the till saw when the dice were thrown, so a dish added since
  // then is not on it.
  const payment = { billKey: by.db.newId(), clears, data: [], tbldata: [tableBillDocket(unpaid, new Date())] };
  return () => by.device.get(BillOrderHelper).storePayment(payment);
};

/** Staff are told of these, and nothing was written. */
function isTold(error: unknown) {
  const isContended = ['aborted', 'failed-precondition'].includes((error as { code?: string }).code ?? '');
  if (!(error instanceof LineChangeRefused || error instanceof BillOutdated || isContended)) throw error;
}

async function faultsOf({ db }: TestProject, { seed, deeds }: Sitting, orderkey: string, placed: Order): Promise<string[]> {
  const { detail, itemstate, orderinfo } = (await db.get<Order>(`order/${orderkey}`))!;
  // An attempt is enough to excuse a change found in the order, whatever became of it. Only one
  // that passes `counts` obliges the order to show it.
  const done = (kind: Deed['kind'], dish: string) => deeds.filter(deed => deed.kind === kind && deed.dish === dish);
  // `warned` knows the order but not the dish, so one refusal exempts all changes that this device
  // queued for that order. Stored ones count regardless.
  const counts = ({ outcome, by }: Deed) => outcome === 'stored' || !by.warned.has(orderPath(orderkey));
  const names = detail.item.map(({ menuname }) => menuname);
  const added = deeds.filter(deed => deed.orderkey === orderkey && deed.kind === 'add' && counts(deed));
  const bill = orderinfo.paid ? await db.get<Bill>(`bill/${orderinfo.billKey}`) : undefined;
  const billed = bill?.tbldata[0].detail.item.map(({ menuname }) => menuname);

  const faults: string[] = [];
  const fault = (dish: string, what: string) => faults.push(`seed ${seed}, ${dish}: ${what}`);
  for (const dish of [...placed.detail.item.map(({ menuname }) => menuname), ...added.map(({ dish }) => dish)])
    if (!names.includes(dish) && !done('remove', dish).length) fault(dish, 'lost');
  detail.item.forEach(({ menuname: dish, canceled }, position) => {
    const isReady = itemstate?.[lineKey(position)] === LineState.ready;
    // `indexOf` gives the first place of a name: for a dish at positions 1 and 4 it gives 1, so
    // the second is reported.
    if (names.indexOf(dish) !== position) fault(dish, 'there twice');
    if (done('remove', dish).some(counts)) fault(dish, 'back after its removal');
    // A cancelled dish needs some attempt to cancel it, and one that is not cancelled must have no
    // cancellation that counts.
    if (canceled ? !done('cancel', dish).length : done('cancel', dish).some(counts)) fault(dish, 'cancelled in error, or not cancelled');
    if (isReady && !done('ready', dish).length) fault(dish, 'ready although nobody cooked it');
    if (!isReady && !canceled && done('ready', dish).some(counts)) fault(dish, 'cooked but not ready');
  });
  if (orderinfo.paid) for (const { menuname } of activeLines(detail.item)) if (!billed?.includes(menuname)) fault(menuname, 'not paid for');
  // `qrlink/merged` sends table 3 to table 4, so no order may end at 3, although the waiters' dice
  // can choose it.
  if (detail.tableno === MERGED) fault(orderkey, 'not on the bill of its party');
  if (detail.processdone && detail.tableno) fault(orderkey, 'back at a table after it was cleared');
  return faults;
}

// Each case plays the 40 seeds after its number: 0 plays 1 to 40, and 160 plays 161 to 200. No
// seed comes twice.
it.each([0, 40, 80, 120, 160])(
  'no line is lost, no state lands on the wrong dish and no paid order has an unpaid line (seeds after %i)',
  async first => {
    // The SDK prints every transaction that has lost a race, with all its writes.
    const warnings = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    onTestFinished(() => warnings.mockRestore());
    const sittings = Array.from({ length: SITTINGS }, (_, at) => new Sitting(first + at + 1));
    const placed = sittings.flatMap(sitting =>
      sitting.orderkeys.map(key => ({ sitting, key, data: order({ state: 2, tableno: 5, item: [1, 2, 3].map(sitting.newDish) }) })),
    );
    const project = await projectWith({
      'list/cafe1': shop({ members: ['sam', 'kim', 'cook', 'till'] }),
      'qrlink/merged': { shopkey: 'cafe1', do: String(MERGED), mergeTableNo: '4' },
      ...Object.fromEntries(placed.map(({ key, data }) => [`order/${key}`, data])),
    });
    const staff = await Promise.all(['sam', 'kim', 'cook', 'till'].map(uid => staffOn(project, uid, sittings)));
    // Matched to the staff by position, so the two lists must keep the same order.
    const roles = [waits, waits, cooks, takesPayment];
    const roll = dice(first + 1000);

    for (let round = 0; round < ROUNDS; round++) {
      await Promise.all(staff.map(({ db }) => db.setConnected(roll(3) > 0)));
      const play = async (sitting: Sitting) => {
        // Everyone decides from what they see before anybody acts in this round, so place 2 may
        // work on dockets that places 0 and 1 have made stale. Places 3 and 4 sit the round out.
        const turns = staff.map((by, at) => ({ place: sitting.roll(5), act: roles[at](by, sitting, by.sees(sitting)) }));
        // Those with the same place act at the same moment, and some not at all.
        for (const place of [0, 1, 2])
          await Promise.all(turns.filter(turn => turn.place === place).map(async ({ act }) => act?.().catch(isTold)));
      };
      await Promise.all(sittings.map(play));
    }
    // Queued changes must have been sent before the orders are judged, or dishes still on their
    // way would pass for lost.
    await Promise.all(staff.map(({ db }) => db.setConnected(true).then(() => db.delivered())));

    // What was turned away is being made again.
    const allFaults = async () => (await Promise.all(placed.map(({ sitting, key, data }) => faultsOf(project, sitting, key, data)))).flat();
    await expect.poll(allFaults, { timeout: 30_000, interval: 300 }).toEqual([]);
  },
  120_000,
);
