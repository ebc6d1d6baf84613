import { errorText, pause, Turns } from '#platform';
import { RelayAway, type TcpConnection } from '#platform/printers';
import type { PrinterSetting } from '#records';
import type { Messages } from '#ui';
import type { PrintTransport } from '../print-transport';
import type { StaffAlerts } from '../staff-alerts';

/** A finished docket, and the words by which people know it. */
interface Parcel {
  printer: PrinterSetting;
  bytes: Uint8Array;
  /** The bytes by what the order has now; nothing when none of the docket is wanted any more. */
  renewed: () => Promise<Uint8Array | undefined>;
  orderno: string;
  place: string;
  /** Another device has printed it by now. Just after an outage that is likelier. */
  isTakenOver: (afterOutage: boolean) => Promise<boolean>;
  /** The last try failed for want of a connection, which says nothing about the printer. */
  isCutOff?: boolean;
  /** It has waited for the relay. */
  hasWaited?: boolean;
}

const RETRY_PAUSE_MS = 2000;
const WRITES = 3;
/** Long enough for the cloud to restart. After that the person must hear that the kitchen gets nothing. */
const RELAY_PATIENCE_MS = 60_000;
/** Between two tries of a device that has nobody to ask. */
const UNASKED_PAUSE_MS = 20_000;
/** By then staff have printed it again, or its guests have gone. */
export const LATEST_UNASKED_MS = 30 * 60_000;

/** It stays until one of its buttons is tapped. */
const WARNING = { cssClass: 'warning', backdropDismiss: false };

const notFound = (printer: PrinterSetting, place: string) => ({
  header: `Print Err - ${place}`,
  subHeader: `Can't find ${printer.name}.`,
});

type Open = () => Promise<TcpConnection | undefined>;

/** Gets a docket onto a network printer, or else tells the person that it is not there. */
export class DocketCourier {
  /** Dockets that wait for the relay keep their order. */
  private readonly waiting = new Turns();
  /** When it is back they all come at once, and most printers take one job at a time. */
  private readonly late = new Turns();

  constructor(
    private readonly transport: PrintTransport,
    private readonly messages: Messages,
    private readonly staff: StaffAlerts,
    /** A printer that is off fails every docket. Each gets its own alert, in the order of the dockets. */
    private readonly alerts: Turns,
    private readonly isOffline: () => boolean,
  ) {}

  /**
   * Settles when the docket is out, or the person has answered the last alert about it. True when it was the connection that was away: no
   * answer could help then, and the docket is still to be delivered.
   */
  async deliver(parcel: Parcel): Promise<boolean> {
    const deadline = performance.now() + RELAY_PATIENCE_MS;
    const open = () => this.open(parcel, deadline);
    const connection = await this.reach(parcel, open);
    if (connection && parcel.hasWaited) {
      connection.drop();
      await this.late.take(parcel.printer.ip, () => this.writeLate(parcel, open));
    } else if (connection) await this.write(parcel, connection, open);
    return !!parcel.isCutOff;
  }

  /** No printer is kept busy while the others' claims are asked for. */
  private async writeLate(parcel: Parcel, open: Open) {
    if (await parcel.isTakenOver(true)) return;
    const connection = await this.transport.openPatiently(parcel.printer, performance.now()).catch(() => this.reach(parcel, open));
    if (connection) await this.write(parcel, connection, open);
  }

  private async reach(parcel: Parcel, open: Open): Promise<TcpConnection | undefined> {
    const { printer, place } = parcel;
    const retry = async (number: number, after = 0) => {
      if (after) await pause(after);
      this.staff.retrying(`Connecting to ${printer.name} - Re trying..${number}`);
      return open();
    };
    const unasked = (await open()) ?? (await retry(1, RETRY_PAUSE_MS)) ?? (await retry(2, RETRY_PAUSE_MS));
    if (unasked) return unasked;
    if (this.staff.areElsewhere) {
      const late = await this.reachForGuests(parcel, open);
      if (late || this.staff.areElsewhere) return late;
    }

    const question = { ...notFound(printer, place), message: 'Would you like to retry?', ok: 'Yes, retry.', cancel: 'No', ...WARNING };
    if (!(await this.alerts.take('screen', () => this.messages.confirm(question)))) return undefined;
    // Until somebody answers, its dishes may have been cancelled.
    const renewed = await parcel.renewed();
    parcel.isCutOff = false;
    if (!renewed) return undefined;
    parcel.bytes = renewed;
    const asked = (await retry(3)) ?? (await retry(4));
    if (!asked) await this.notReached(printer);
    return asked;
  }

  /** Guests cannot mend a printer, nor print again: until staff hold the device, it tries on by itself for a while. */
  private async reachForGuests({ printer, place }: Parcel, open: Open) {
    const latest = performance.now() + LATEST_UNASKED_MS;
    void this.staff.tell({ ...notFound(printer, place), message: 'The docket prints as soon as the printer is back.' });
    while (this.staff.areElsewhere && performance.now() < latest) {
      await pause(UNASKED_PAUSE_MS);
      const connection = await open();
      if (connection) return connection;
    }
    if (this.staff.areElsewhere) await this.notReached(printer);
    return undefined;
  }

  private async write({ printer, bytes, orderno, place, isTakenOver }: Parcel, first: TcpConnection, open: Open) {
    if (await isTakenOver(false)) return first.drop();
    const tag = `${orderno}-${printer.name}]`;
    for (let attempt = 1; attempt <= WRITES; attempt++) {
      const connection = attempt === 1 ? first : await open();
      if (!connection) break;
      try {
        await connection.write(bytes);
      } catch (error) {
        console.warn(`${tag} WriteError: ${errorText(error)}`);
        continue;
      }
      if (attempt > 1) console.info(`${tag} Write Recover Success`);
      // The docket is out by now: sending it again would double it.
      return connection.end().catch(error => console.warn(`${tag} The connection did not end in order.`, error));
    }
    await this.failed(`Printer: ${printer.name}, #${orderno}`, `Check and Manual print required for ${place}`);
  }

  /** The relay may go at any moment: before the docket, or half-way through it. Until the deadline, every opening outwaits it. */
  private open(parcel: Parcel, deadline: number) {
    const { printer } = parcel;
    parcel.isCutOff = false;
    return this.transport
      .open(printer)
      .catch(error => {
        if (!(error instanceof RelayAway)) throw error;
        parcel.hasWaited = true;
        return this.waiting.take(printer.ip, () => this.transport.openPatiently(printer, deadline));
      })
      .catch(error => {
        console.warn(`${printer.name} cannot be reached: ${errorText(error)}`);
        parcel.isCutOff = error instanceof RelayAway || this.isOffline();
        return undefined;
      });
  }

  private notReached(printer: PrinterSetting) {
    return this.failed(`Can't connect to ${printer.name}.`, 'Please re-print a bit later or check your network.');
  }

  private failed(subHeader: string, message: string) {
    return this.alerts.take('screen', () => this.staff.tell({ header: 'Print Failed', subHeader, message, buttons: ['Ok'], ...WARNING }));
  }
}
