import { expect } from 'vitest';
import { DeviceStorage } from '#platform';
import type { Order, PrinterSetting, Shop } from '#records';
import { type DeviceOptions, deviceOn, order, printer, projectWith, shop, type TestProject, user } from '#testing';
import { loadOrderPrinter, type OrderPrinter } from '../order-printer';
import { AuthDataService } from '../session/auth-data.service';
import { retryPauseMs } from './settings';

class Recorder implements OrderPrinter {
  /** "docket 17 on Kitchen". */
  readonly jobs: string[] = [];
  readonly dockets: Order[] = [];
  readonly owed = new Set<Order>();
  prepared = false;
  /** How often it has looked for a printer. */
  knocks = 0;

  constructor(
    public away = false,
    private readonly docketPrinter?: unknown,
  ) {}

  prepare() {
    this.prepared = true;
  }

  async reaches() {
    this.knocks++;
    return !this.away;
  }

  async oweDocket(printers: PrinterSetting[], printed: Order) {
    this.owed.add(printed);
    const eligible = printers.filter(({ docket }) => docket);
    const selected = eligible.filter(({ name }) => name === this.docketPrinter);
    const printOn = (own: PrinterSetting[]) => {
      this.owed.delete(printed);
      if (own.length) this.printforkitchen(own, printed);
    };
    return { printers: selected.length ? selected : eligible, printOn };
  }

  printforkitchen(printers: PrinterSetting[], printed: Order) {
    this.dockets.push(printed);
    this.jobs.push(`docket ${printed.orderinfo.orderno} on ${printers.map(({ name }) => name).join()}`);
  }

  printsticker(_: PrinterSetting[], printed: Order) {
    this.jobs.push(`sticker ${printed.orderinfo.orderno}`);
  }

  printShortNo(_: PrinterSetting[], number: string | number, shopname: string, title: string, selected: string | null) {
    this.jobs.push(`${title} ${number} of ${shopname} on ${selected}`);
  }
}

/** A shop that prints its dockets, a second shop, and `owner`, who works for both. */
export const cafeWith = (fields: Shop = {}, documents: Record<string, object> = {}) =>
  projectWith({
    'list/cafe1': shop({ members: ['owner'], printer_autokitchen: true, printer_setting: [printer({ docket: true })], ...fields }),
    'list/cafe2': shop({ members: ['owner'] }),
    'user/owner': user({ shopkey: 'cafe1' }),
    ...documents,
  });

/** A signed-in device that confirms to "Preparing", 15 minutes, and records what it prints. `away`: from the shop's printers. */
export async function tillOn(project: TestProject, { stored, away, providers = [], ...options }: DeviceOptions & { away?: boolean } = {}) {
  const paper = new Recorder(away, stored?.['docketPrintSelected']);
  const device = await deviceOn(project, {
    uid: 'owner',
    session: true,
    stored: { autoorderconfirm: '2', autoorderconfirmTime: '15', ...stored },
    providers: [
      { provide: Recorder, useValue: paper },
      { provide: loadOrderPrinter, useValue: async () => Recorder },
      { provide: retryPauseMs, useValue: 20 },
      ...providers,
    ],
    ...options,
  });
  return Object.assign(device, { paper, authdata: device.get(AuthDataService), storage: device.get(DeviceStorage) });
}

/** The order's number is its id. */
export const place = (project: TestProject, id: string, fields: Parameters<typeof order>[0] = {}) =>
  project.db.set(`order/${id}`, order({ orderno: id, ...fields }));

export const stored = (project: TestProject, id: string) => project.cloud.firestore.project(project.id).get<Order>(`order/${id}`);

export const reaches = (project: TestProject, id: string, state: number) =>
  expect.poll(() => stored(project, id)?.detail.state, { timeout: 20_000 }).toBe(state);

/** Those for new orders: each device also follows what was ordered earlier for its day. */
export const orderListeners = (project: TestProject) =>
  project.liveQueries.filter(({ description }) => description.startsWith('order') && !description.includes('wantedAt'));
