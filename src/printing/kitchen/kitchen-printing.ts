import type { GlobalVarService, OwedDocket } from '#app';
import type { ClaimOn, PrintClaims } from '#app/auto-confirm';
import { type Database, type DeviceStorage, pause, Turns } from '#platform';
import { categoriesOf, linesOnPaper, type OrderLine, orderPath, type PrinterSetting, toDate, uuid } from '#records';
import { withLineIds } from '#records/line-changes/ids';
import type { Messages } from '#ui';
import { PrintJob } from '../commands/print-job';
import { docket, placeOf } from '../documents/docket';
import { sticker } from '../documents/sticker';
import { dayAndClock } from '../documents/texts';
import type { PrintTransport } from '../print-transport';
import type { PrintedOrder } from '../printables';
import { docketCopies, type DocketRequest, linesFor } from '../printer-choice';
import { Spacing } from '../spacing';
import type { StaffAlerts } from '../staff-alerts';
import { DocketCourier, LATEST_UNASKED_MS } from './docket-courier';
import { type DocketCopy, OwedDockets } from './owed-dockets';

/** Between two dockets, two printers of one docket, and two USB labels. */
const GAP_MS = 600;
/** Between two looks whether a lost connection is back. */
const LOOK_EVERY_MS = 1000;
const TOP_TOAST = { position: 'top', duration: 2500 } as const;

const settlingTime = ({ type }: PrinterSetting) => (type === 'Bluetooth' ? 100 : 200);

const unbroken = (text: string) => text.replaceAll(' ', '\u00a0');

/** "Kitchen: Table. 7, #1042 (26 Dec, 6:21 PM)" */
function labelOf({ printer, order, header, lines, stickers }: DocketCopy) {
  const { orderno, orderdate } = order.orderinfo;
  const ordered = toDate(orderdate);
  const count = stickers && `Stickers x${countOf(lines)}`;
  const words = [header, placeOf(order).text.trim(), `#${orderno}`, count].filter(Boolean).join(', ');
  return `${printer.name}: ${words}${ordered ? ` (${unbroken(dayAndClock(ordered))})` : ''}`;
}

function isFresh({ order }: DocketCopy) {
  const ordered = toDate(order.orderinfo.orderdate);
  return !ordered || Date.now() - ordered.getTime() < LATEST_UNASKED_MS;
}

/** For one order, on all printers together: a guest's device can write any quantity. */
const MOST_STICKERS = 200;
/** One with longer notes counts as several. */
const USUAL_NOTES = 20;

function firstStickers(copies: DocketCopy[]): DocketCopy[] {
  let left = MOST_STICKERS;
  const firstOf = ({ orderinfo }: DocketCopy['order'], line: OrderLine) => {
    const size = Math.ceil((linesOnPaper([orderinfo.comment, line.comment]) || 1) / USUAL_NOTES);
    const quantity = Math.min(line.quantity, Math.floor(left / size));
    left -= quantity * size;
    return quantity > 0 ? [{ ...line, quantity }] : [];
  };
  return copies
    .map(copy => ({ ...copy, lines: copy.lines.flatMap(line => firstOf(copy.order, line)) }))
    .filter(({ lines }) => lines.length);
}

const countOf = (lines: OrderLine[]) => lines.reduce((sum, { quantity }) => sum + quantity, 0);

/** Dockets and stickers: which go where, and when. */
export class KitchenPrinting {
  private readonly starts = new Spacing(GAP_MS);
  /** A short docket must not overtake the one before it, which reaches the same printer in a later slot. */
  private readonly arrivals = new Spacing(GAP_MS);
  private readonly courier: DocketCourier;
  private readonly owed: OwedDockets;
  private readonly shopsAskedAbout = new Set<string | null>();
  private readonly alerts = new Turns();
  private awaitsConnection = false;

  constructor(
    private readonly gv: GlobalVarService,
    private readonly messages: Messages,
    private readonly transport: PrintTransport,
    storage: DeviceStorage,
    private readonly staff: StaffAlerts,
    private readonly claims: PrintClaims,
    private readonly db: Database,
    private readonly beeps: () => boolean,
  ) {
    this.courier = new DocketCourier(transport, messages, staff, this.alerts, () => db.offline);
    this.owed = new OwedDockets(storage);
  }

  async printDocket(request: DocketRequest) {
    const { requested } = request;
    const copies = this.copiesOf(request);
    void this.owed.note(copies);
    await this.queue(copies, requested && !copies.length ? `No items to print for ${requested.name} [${requested.ip}]` : 'Printing');
  }

  async oweDocket(request: DocketRequest, claimOn: ClaimOn): Promise<OwedDocket> {
    const copies = this.copiesOf(request).map(copy => ({ ...copy, claim: claimOn(copy.printer) }));
    await this.owed.note(copies);
    return {
      printers: copies.map(({ printer }) => printer),
      printOn: printers => {
        const wanted = copies.filter(({ printer }) => printers.includes(printer));
        for (const copy of copies) if (!wanted.includes(copy)) this.owed.settle(copy);
        if (wanted.length) this.queue(wanted, 'Printing').catch(error => console.warn('A docket was not printed.', error));
      },
    };
  }

  /**
   * Asks about the dockets and stickers that were still on their way when the app last ended. One may have arrived at the last moment,
   * but where only guests could answer, a fresh docket that comes twice is better than none.
   */
  async offerLeftovers() {
    if (this.shopsAskedAbout.has(this.shopkey)) return;
    this.shopsAskedAbout.add(this.shopkey);
    await this.offerOwed();
  }

  private async offerOwed() {
    const inherited = await this.owed.inherit(this.shopkey);
    const isAnothers = async ({ shopkey, claim }: DocketCopy) => !!shopkey && !!claim && this.claims.isAnothers(shopkey, claim);
    const anothers = await Promise.all(inherited.map(isAnothers));
    for (const copy of inherited.filter((_, at) => anothers[at])) this.owed.settle(copy);
    const leftovers = inherited.filter((_, at) => !anothers[at]);
    if (!leftovers.length) return;
    const chosen = this.staff.areElsewhere ? leftovers.filter(isFresh) : await this.askAbout(leftovers);
    const wanted = (await Promise.all(chosen.map(copy => this.asItStands(copy)))).flatMap(copy => copy ?? []);
    for (const copy of leftovers) if (!wanted.some(({ id }) => id === copy.id)) this.owed.settle(copy);
    const copies = wanted.map(copy => ({ ...copy, printer: this.asItIsNow(copy.printer) }));
    void this.stick(copies.filter(({ stickers }) => stickers));
    await Promise.all(copies.filter(({ stickers }) => !stickers).map(copy => this.queue([copy], 'Printing')));
  }

  printStickers(printers: readonly PrinterSetting[], order: PrintedOrder, lineNumber?: number | null) {
    const wanted = printers
      .filter(({ sticker }) => sticker)
      .map((printer): DocketCopy => {
        const lines = linesFor(printer, order, this.categories, lineNumber).filter(({ canceled, quantity }) => !canceled && quantity > 0);
        return { id: uuid(), shopkey: this.shopkey, printer, order, lines, single: !!lineNumber, stickers: true };
      });
    const copies = firstStickers(wanted);
    const [asked, printed] = [wanted, copies].map(all => countOf(all.flatMap(({ lines }) => lines)));
    if (printed < asked) this.messages.toast(`Only the first ${printed} stickers of this order are printed.`, { color: 'warning' });
    void this.owed.note(copies);
    void this.stick(copies);
  }

  /** A label for each unit. One that fails does not stop the others. */
  private async stick(copies: DocketCopy[]) {
    let usbSlot = 0;
    const labels: Promise<void>[] = [];
    for (const copy of copies)
      for (const line of copy.lines)
        for (let unit = 0; unit < line.quantity; unit++) {
          const afterMs = copy.printer.type === 'Usb' ? usbSlot++ * GAP_MS + settlingTime(copy.printer) : 0;
          labels.push(this.printSticker(copy, line, afterMs));
        }
    await Promise.all(labels);
    for (const copy of copies) this.owed.settle(copy);
  }

  private async printSticker(copy: DocketCopy, line: OrderLine, afterMs: number) {
    if (afterMs) await pause(afterMs);
    await this.transport.print(copy.printer, job => sticker(job, line, copy.order));
    this.owed.settleSticker(copy);
  }

  private async askAbout(leftovers: DocketCopy[]): Promise<DocketCopy[]> {
    const ticked = await this.messages.chooseMany({
      header: 'Dockets not printed',
      message: 'These were still waiting for their printer. Print them now?',
      options: leftovers.map(copy => ({ label: labelOf(copy), value: copy, checked: true })),
      ok: 'Yes, print.',
      cancel: 'No',
      cssClass: 'warning wide',
      backdropDismiss: false,
    });
    return ticked ?? [];
  }

  private get shopkey() {
    return this.gv.user?.shopkey ?? null;
  }

  private get categories() {
    return categoriesOf(this.gv.shoptemp?.data ?? {});
  }

  private copiesOf(request: DocketRequest): DocketCopy[] {
    const { order, header, lineNumber } = request;
    const common = { shopkey: this.shopkey, order, header, single: !!lineNumber };
    return docketCopies(request, this.gv.docketPrintSelected, this.categories).map(copy => ({ ...copy, ...common, id: uuid() }));
  }

  /** A wrong address may be why the docket did not print, and may have been mended since. */
  private asItIsNow(printer: PrinterSetting) {
    const namesakes = this.gv.printer_setting.filter(({ name }) => name === printer.name);
    return namesakes.find(({ ip }) => ip === printer.ip) ?? namesakes[0] ?? printer;
  }

  /** One docket takes its turn, and its copies theirs. */
  private async queue(copies: DocketCopy[], notice: string) {
    const now = performance.now();
    const start = this.starts.next('docket', now);
    setTimeout(() => this.messages.toast(notice, TOP_TOAST), start - now);
    const printing = copies.map(async (copy, slot) => {
      const { printer } = copy;
      const arrival = this.arrivals.next(`${printer.name}@${printer.ip}`, start + slot * GAP_MS);
      await pause(arrival + settlingTime(printer) - now);
      let isCutOff = false;
      try {
        isCutOff = await this.printCopy(copy);
      } finally {
        if (!isCutOff) this.owed.settle(copy);
      }
      if (isCutOff) void this.offerOnceConnected(copy);
    });
    for (const [at, { shopkey, claim }] of copies.entries()) if (shopkey && claim) void this.claims.seeTo(shopkey, claim, printing[at]);
    await Promise.all(printing);
  }

  /** All that an outage has kept back is offered together. */
  private async offerOnceConnected(copy: DocketCopy) {
    await this.owed.abandon(copy);
    if (this.awaitsConnection) return;
    this.awaitsConnection = true;
    // In turn with the questions about single dockets: those that are answered now belong to it too.
    do await this.alerts.take('screen', () => pause(LOOK_EVERY_MS));
    while (this.db.offline);
    const reaching = this.transport.openPatiently(copy.printer, Infinity, 0);
    await reaching.then(connection => connection.drop()).catch(() => undefined);
    this.awaitsConnection = false;
    await this.offerOwed();
  }

  private async isTakenOver({ shopkey, claim }: DocketCopy, afterOutage: boolean) {
    return !!shopkey && !!claim && this.claims.isTakenOver(shopkey, claim, afterOutage);
  }

  /** A docket that has waited for an answer, with what was cancelled or refused meanwhile struck out. Nothing when that is all of it. */
  private async asItStands(copy: DocketCopy): Promise<DocketCopy | undefined> {
    const { orderkey } = copy.order;
    const order = orderkey && (await this.db.current(orderPath(orderkey)).catch(() => undefined));
    if (!order || copy.stickers) return copy;
    const standing = withLineIds(order.detail.item).flatMap(({ lineId, canceled }) => (canceled ? [] : lineId));
    const isLost = ({ lineId, canceled }: OrderLine) => !canceled && !!lineId && !standing.includes(lineId);
    if (copy.lines.length && copy.lines.every(isLost)) return undefined;
    return { ...copy, lines: copy.lines.map(line => (isLost(line) ? { ...line, canceled: true } : line)) };
  }

  /** True when the connection was away for so long that the docket is still to be printed. */
  private async printCopy(copy: DocketCopy): Promise<boolean> {
    const { printer, order, header, single } = copy;
    const { printAddlInfos, deviceName, currentScreenUrl, user } = this.gv;
    const compose = (job: PrintJob, lines: OrderLine[]) =>
      docket(job, {
        order,
        lines,
        header,
        orderTime: toDate(order.orderinfo.orderdate) ?? new Date(),
        single,
        beep: this.beeps(),
        origin: printAddlInfos ? [deviceName, currentScreenUrl, user?.name] : undefined,
      });
    if (printer.type !== 'Tcp/Ip') {
      await this.transport.print(printer, job => compose(job, copy.lines));
      return false;
    }
    const bytesOf = ({ lines }: DocketCopy) => {
      const job = new PrintJob(printer);
      compose(job, lines);
      return job.encode();
    };
    return this.courier.deliver({
      printer,
      bytes: bytesOf(copy),
      renewed: async () => {
        const wanted = await this.asItStands(copy);
        return wanted && bytesOf(wanted);
      },
      orderno: order.orderinfo.orderno ?? '-',
      place: placeOf(order).text,
      isTakenOver: afterOutage => this.isTakenOver(copy, afterOutage),
    });
  }
}
