import { onTestFinished, vi } from 'vitest';
import { type DeviceLock, GlobalVarService } from '#app';
import type { PrintClaims } from '#app/auto-confirm';
import type { OutgoingPush, PushSender } from '#app/push';
import type { Database } from '#platform';
import { type Dial, PretendedBluetooth, PretendedUsb, TcpPort } from '#platform/printers';
import type { PrinterSetting } from '#records';
import { dialByNode, memoryStorage, Person, printer, readJob, simulatedShell } from '#testing';
import { BluetoothService } from './bluetooth.service';
import { PrintJob } from './commands/print-job';
import { PrintTransport } from './print-transport';
import { PrinterService } from './printer.service';
import { StaffAlerts } from './staff-alerts';

export const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex').toUpperCase().replace(/..\B/g, '$& ');

export function bytesOf(fields: Partial<PrinterSetting>, compose: (job: PrintJob) => unknown) {
  const job = new PrintJob(printer(fields));
  compose(job);
  return job.encode();
}

/**
 * What is seen on the paper, without its empty lines. Before the bar stands how a line looks: c centred, b bold,
 * r reverse, and its width and height unless they are normal. A rule is "_" and its length.
 */
export function paperOf(bytes: Uint8Array): string[] {
  return readJob(bytes, 'utf8').flatMap(mark => {
    if (mark.kind === 'cut') return mark.partial ? 'partial cut' : 'cut';
    if (mark.kind !== 'line') return 'text' in mark ? `${mark.kind} ${mark.text}` : mark.kind;
    const [{ text = '', bold, reverse, underline, width, height } = {}] = mark.runs as Partial<(typeof mark.runs)[0]>[];
    if (!text.trim()) return underline && text ? `_${text.length}` : [];
    const size = width === 1 && height === 1 ? '' : `${width}${height}`;
    return `${mark.centred ? 'c' : ''}${bold ? 'b' : ''}${reverse ? 'r' : ''}${size}|${text.replace(/(?<=\S) {3,}/g, ' … ')}`;
  });
}

/** A device with a pretended Bluetooth and USB printer, and the person at it: a guest while `lockedTo` is set. */
export async function till({ dial = dialByNode, stored = {} }: { dial?: Dial; stored?: Record<string, unknown> } = {}) {
  for (const level of ['debug', 'info', 'warn'] as const) {
    const quiet = vi.spyOn(console, level).mockImplementation(() => undefined);
    onTestFinished(() => quiet.mockRestore());
  }
  const person = new Person();
  const storage = memoryStorage(stored);
  const gv = new GlobalVarService(storage, simulatedShell());
  const pieces: Uint8Array[] = [];
  const usbJobs: Uint8Array[] = [];
  const central = new PretendedBluetooth('android', piece => pieces.push(piece));
  const usb = new PretendedUsb(job => usbJobs.push(job));
  const guests = { lockedTo: null as ReturnType<DeviceLock['screen']>, pushes: [] as OutgoingPush[] };
  const lock = { screen: () => guests.lockedTo } as DeviceLock;
  const push = { send: async message => guests.pushes.push(message) > 0 } as PushSender;
  const staff = new StaffAlerts(gv, person.messages, lock, push);
  const bluetoothService = new BluetoothService(gv, central, staff, storage);
  const transport = new PrintTransport(new TcpPort(dial), usb, bluetoothService);
  const printfunc = new PrinterService(gv, person.messages, transport, storage, staff, {} as PrintClaims, { offline: false } as Database);
  printfunc.prepare();
  await Promise.all([gv.ready, vi.dynamicImportSettled()]);
  return { person, storage, gv, guests, central, pieces, usb, usbJobs, bluetoothService, transport, printfunc };
}

/** From here on, time passes only when the test says so. */
export function stopTheClock() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  return (ms: number) => vi.advanceTimersByTimeAsync(ms);
}
