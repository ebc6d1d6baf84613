import type { Order, PrinterSetting } from '#records';
import type { OrderPrinter } from '../order-printer';
import type { ClaimedJob, ClaimOn } from './print-claims';

export interface NewOrder {
  id: string;
  order: Order;
  /** No other device can hear from this one about the order for now, so there is no answer to wait for. */
  unheard: boolean;
}

export interface PrintSetup {
  printers: PrinterSetting[];
  dockets: boolean;
  stickers: boolean;
  numbers: boolean;
  /** The name of the one that this device has selected. */
  receiptPrinter: string | null;
}

type Kind = 'docket' | 'sticker' | 'number';

interface Job extends ClaimedJob {
  kind: Kind;
  /** None for a number slip whose printer the person will pick. */
  printer?: PrinterSetting;
  /** No other device can print on what hangs on this one's cable or Bluetooth link. */
  shared: boolean;
}

/** What this device would print for a new order, printer by printer. `print` must be called, with the jobs that fall to it. */
export async function jobsOf(printfunc: OrderPrinter, device: string, { id, order, unheard }: NewOrder, setup: PrintSetup) {
  const { printers, receiptPrinter } = setup;
  const { orderinfo, detail } = order;
  const job = (kind: Kind, printer?: PrinterSetting): Job => ({
    order: id,
    route: printer ? `${kind} ${printer.name}@${printer.ip}` : kind,
    kind,
    printer,
    shared: printer?.type !== 'Usb' && printer?.type !== 'Bluetooth',
  });

  const claimOn: ClaimOn = printer => {
    const { route, shared } = job('docket', printer);
    return shared ? { order: id, route, device, at: Date.now() } : undefined;
  };
  // With its key, what waits for a printer comes out as the order then stands.
  const keyed = { ...order, orderkey: id, unheard };
  const docket = setup.dockets ? await printfunc.oweDocket(printers, keyed, claimOn) : undefined;
  const wantsNumber = setup.numbers && orderinfo.pickup === 'pickup' && !detail.disableNumberPrinting;
  const jobs = [
    ...(docket?.printers ?? []).map(printer => job('docket', printer)),
    ...printers.filter(({ sticker }) => setup.stickers && sticker).map(printer => job('sticker', printer)),
    ...(wantsNumber ? [job('number', slipPrinter(setup))] : []),
  ];

  const print = (own: Job[]) => {
    const printersOf = (wanted: Kind) => own.flatMap(({ kind, printer }) => (kind === wanted && printer ? [printer] : []));
    docket?.printOn(printersOf('docket'));
    if (printersOf('sticker').length) printfunc.printsticker(printersOf('sticker'), keyed);
    if (!own.some(({ kind }) => kind === 'number')) return;
    printfunc.printShortNo(printers, orderinfo.shortno || `#${orderinfo.orderno}`, detail.shopname ?? '', 'Order Number', receiptPrinter);
  };
  return { jobs, print };
}

function slipPrinter({ printers, receiptPrinter }: PrintSetup) {
  const eligible = printers.filter(({ receipt }) => receipt);
  return eligible.length === 1 ? eligible[0] : eligible.find(({ name }) => name === receiptPrinter);
}
