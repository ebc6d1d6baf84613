import type { GlobalVarService } from '#app';
import { pause } from '#platform';
import { type OrderLine, type PrinterSetting, toDate } from '#records';
import type { Messages } from '#ui';
import { PrintJob } from '../commands/print-job';
import { docket, placeOf } from '../documents/docket';
import { sticker } from '../documents/sticker';
import type { PrintTransport } from '../print-transport';
import type { PrintedOrder } from '../printables';
import { docketCopies, type DocketRequest, linesFor } from '../printer-choice';
import { Spacing } from '../turns';
import { DocketCourier } from './docket-courier';

/** Between two dockets, two printers of one docket, and two USB labels. */
const GAP_MS = 600;
const TOP_TOAST = { position: 'top', duration: 2500 } as const;

const settlingTime = ({ type }: PrinterSetting) => (type === 'Bluetooth' ? 100 : 200);

/** Dockets and stickers: which go where, and when. */
export class KitchenPrinting {
  private readonly starts = new Spacing(GAP_MS);
  /** A short docket must not overtake the one before it, which reaches the same printer in a later slot. */
  private readonly arrivals = new Spacing(GAP_MS);
  private readonly courier: DocketCourier;

  constructor(
    private readonly gv: GlobalVarService,
    private readonly messages: Messages,
    private readonly transport: PrintTransport,
    private readonly beeps: () => boolean,
  ) {
    this.courier = new DocketCourier(transport, messages);
  }

  async printDocket(request: DocketRequest) {
    const now = performance.now();
    const start = this.starts.next('docket', now);
    const copies = docketCopies(request, this.gv.docketPrintSelected);
    const { requested } = request;
    const notice = requested && !copies.length ? `No items to print for ${requested.name} [${requested.ip}]` : 'Printing';
    setTimeout(() => this.messages.toast(notice, TOP_TOAST), start - now);

    await Promise.all(
      copies.map(async ({ printer, lines }, slot) => {
        const arrival = this.arrivals.next(`${printer.name}@${printer.ip}`, start + slot * GAP_MS);
        await pause(arrival + settlingTime(printer) - now);
        await this.printCopy(printer, lines, request);
      }),
    );
  }

  /** A label for each unit. One that fails does not stop the others. */
  printStickers(printers: readonly PrinterSetting[], order: PrintedOrder, lineNumber?: number | null) {
    let usbSlot = 0;
    for (const printer of printers.filter(({ sticker }) => sticker))
      for (const line of linesFor(printer, order, lineNumber).filter(({ canceled }) => !canceled))
        for (let unit = 0; unit < line.quantity; unit++) {
          const print = () => void this.transport.print(printer, job => sticker(job, line, order));
          if (printer.type === 'Usb') setTimeout(print, usbSlot++ * GAP_MS + settlingTime(printer));
          else print();
        }
  }

  private printCopy(printer: PrinterSetting, lines: OrderLine[], { order, header, lineNumber }: DocketRequest) {
    const { printAddlInfos, deviceName, currentScreenUrl, user } = this.gv;
    const compose = (job: PrintJob) =>
      docket(job, {
        order,
        lines,
        header,
        orderTime: toDate(order.orderinfo.orderdate) ?? new Date(),
        single: !!lineNumber,
        beep: this.beeps(),
        origin: printAddlInfos ? [deviceName, currentScreenUrl, user?.name] : undefined,
      });
    if (printer.type !== 'Tcp/Ip') return this.transport.print(printer, compose);
    const job = new PrintJob(printer);
    compose(job);
    return this.courier.deliver({ printer, bytes: job.encode(), orderno: order.orderinfo.orderno ?? '-', place: placeOf(order).text });
  }
}
