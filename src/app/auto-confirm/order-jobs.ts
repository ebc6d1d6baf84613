import type { Order, PrinterSetting } from '#records';
import type { OrderPrinter, OwedDocket } from '../order-printer';
import type { ClaimedJob, ClaimOn } from './print-claims';

export interface NewOrder {
  id: string;
  order: Order;
  /** No other device can hear from this one about the order for now, so there is no answer to wait for. */
  unheard: boolean;
  /** Where that could not wait for the order's turn. */
  owed?: OwedDocket;
}

export interface PrintSetup {
  printers: PrinterSetting[];
  dockets: boolean;
  stickers: boolean;
  numbers: boolean;
  /** The name of the one that this device has selected. */
  receiptPrinter: string | null;
  /** By a person: they move on at once, and nobody else would print what a reload has lost. */
  isConfirmed?: boolean;
}

type Kind = 'docket' | 'sticker' | 'number';

interface Job extends ClaimedJob {
  kind: Kind;
  /** None for a number slip whose printer the person will pick. */
  printer?: PrinterSetting;
  /** No other device can print on what hangs on this one's cable or Bluetooth link. */
  shared: boolean;
}

const jobOf = (order: string, kind: Kind, printer?: PrinterSetting): Job => ({
  order,
  route: printer ? `${kind} ${printer.name}@${printer.ip}` : kind,
  kind,
  printer,
  shared: printer?.type !== 'Usb' && printer?.type !== 'Bluetooth',
});

/** With its key, what waits for a printer comes out as the order then stands. */
const keyed = ({ id, order, unheard }: NewOrder) => ({ ...order, orderkey: id, unheard });

const claimOn =
  (order: string, kind: Kind, device: string): ClaimOn =>
  printer => {
    const { route, shared } = jobOf(order, kind, printer);
    return shared ? { order, route, device, at: Date.now() } : undefined;
  };

export const oweDocket = (printfunc: OrderPrinter, device: string, order: NewOrder, printers: PrinterSetting[]) =>
  printfunc.oweDocket(printers, keyed(order), claimOn(order.id, 'docket', device));

/** What this device would print for a new order, printer by printer. `print` must be called, with the jobs that fall to it. */
export async function jobsOf(printfunc: OrderPrinter, device: string, newOrder: NewOrder, setup: PrintSetup) {
  const { printers, receiptPrinter } = setup;
  const { orderinfo, detail } = newOrder.order;
  const job = (kind: Kind, printer?: PrinterSetting) => jobOf(newOrder.id, kind, printer);
  const docket = setup.dockets ? (newOrder.owed ?? (await oweDocket(printfunc, device, newOrder, printers))) : undefined;
  const wantsNumber = setup.numbers && orderinfo.pickup === 'pickup' && !detail.disableNumberPrinting;
  const jobs = [
    ...(docket?.printers ?? []).map(printer => job('docket', printer)),
    ...printers.filter(({ sticker }) => setup.stickers && sticker).map(printer => job('sticker', printer)),
    ...(wantsNumber ? [job('number', slipPrinter(setup))] : []),
  ];

  const print = (own: Job[]) => {
    const printersOf = (wanted: Kind) => own.flatMap(({ kind, printer }) => (kind === wanted && printer ? [printer] : []));
    docket?.printOn(printersOf('docket'));
    // Where orders confirm themselves, they have always had all their stickers, and the bar may know of its drinks by these alone.
    const limits = !setup.isConfirmed && { printOnlyTakeaway: false, printOnlyCustomer: false };
    const labels = printersOf('sticker').map(printer => ({ ...printer, ...limits }));
    if (labels.length) printfunc.printsticker(labels, keyed(newOrder), null, claimOn(newOrder.id, 'sticker', device));
    if (!own.some(({ kind }) => kind === 'number')) return;
    printfunc.printShortNo(printers, orderinfo.shortno || `#${orderinfo.orderno}`, detail.shopname ?? '', 'Order Number', receiptPrinter);
  };
  return { jobs, print };
}

function slipPrinter({ printers, receiptPrinter }: PrintSetup) {
  const eligible = printers.filter(({ receipt }) => receipt);
  return eligible.length === 1 ? eligible[0] : eligible.find(({ name }) => name === receiptPrinter);
}
