import { Injectable } from '@angular/core';
import { filter, type Observable, takeUntil, timer } from 'rxjs';
import { deviceKeys, GlobalVarService } from '#app';
import { DeviceStorage, pause, StoredList, Turns } from '#platform';
import { type BluetoothDevice, BluetoothPort, type Characteristic } from '#platform/printers';
import type { PrinterSetting } from '#records';
import { StaffAlerts } from './staff-alerts';

export type WriteTarget = Pick<Characteristic, 'service' | 'characteristic'>;

const PIECE_BYTES = 512;
const RETRIES = 3;
const RETRY_PAUSE_MS = 1000;
const SHORT_SCAN_MS = 3000;

/** One of the printers that the platform supplies to shops. */
export const isProvided = ({ name }: BluetoothDevice) => !!name?.includes('CB');

/** The app's one link to Bluetooth LE printers. */
@Injectable({ providedIn: 'root' })
export class BluetoothService {
  private readonly linked = new Set<string>();
  private readonly connecting = new Map<string, Promise<WriteTarget>>();
  private readonly jobs = new Turns();
  /** Those that this device has linked to, also before it was last started. */
  private readonly own: StoredList<string>;

  constructor(
    private readonly gv: GlobalVarService,
    private readonly central: BluetoothPort,
    private readonly staff: StaffAlerts,
    storage: DeviceStorage,
  ) {
    this.own = new StoredList(storage, deviceKeys.linkedPrinters);
  }

  /** A browser cannot connect to a printer by the address that the shop has stored. */
  get isPresent() {
    return this.central.platform !== 'web';
  }

  checkEnable() {
    this.central.isEnabled().then(
      on => on && console.debug('bluetooth init'),
      error => console.debug('This device has no Bluetooth to offer.', error),
    );
  }

  /** Answers at the first report. The list goes on growing for the rest of the scan. */
  scanForPrinters(mode?: string): Promise<BluetoothDevice[]> {
    const found: BluetoothDevice[] = [];
    return new Promise((resolve, error) => {
      const next = (device: BluetoothDevice) => {
        if ((mode === 'provide' ? isProvided(device) : device.name) && !found.some(({ id }) => id === device.id)) found.push(device);
        resolve(found);
      };
      const scan = this.central.scan().pipe(takeUntil(timer(SHORT_SCAN_MS)));
      scan.subscribe({ next, error, complete: () => resolve(found) });
    });
  }

  /** Every report of a device with a name, until the subscriber leaves. */
  bluetoothScan(): Observable<BluetoothDevice> {
    return this.central.scan().pipe(filter(device => !!device.name));
  }

  /** Retries, and tells the person when it fails. Undefined for an address that the other platform gave the printer. */
  async connect(address: string): Promise<WriteTarget | undefined> {
    const { platform } = this.central;
    const fromIos = address.split('-').length === 5;
    if (platform !== (fromIos ? 'android' : 'ios')) return this.once(address, () => this.attempt(address, 0));
    void this.staff.tell({
      header: 'Failed to connect',
      message:
        `Your bluetooth printer connect with ${fromIos ? 'iOS' : 'Android'} device.\n` +
        'If you wish to change bluetooth connection on this device, please remove previous connect and re-Add printer in [Setting-Printer Setting].',
    });
    return undefined;
  }

  /** Jobs for one printer wait for each other. After a failed write it links again and prints once more. */
  print(address: string, service = '', characteristic = '', bytes: Uint8Array): Promise<void> {
    return this.jobs.take(address, async () => {
      try {
        await this.writePieces(address, { service, characteristic }, bytes);
      } catch (error) {
        console.debug('retry connect printer...', error);
        await this.printAgain(address, bytes);
      }
    });
  }

  async disconnect(address: string) {
    // First, so that the end of the link is not taken for a loss.
    this.mark(address, false);
    this.noteOwn(address, false);
    await this.central.disconnect(address).catch(error => console.warn('The printer was not disconnected.', error));
  }

  isLinked(address: string) {
    return this.linked.has(address);
  }

  /** Whether the printer hangs on this device. Printers have one link at a time, which no other device must take. */
  async isOwn(address: string) {
    return (await this.own.read()).includes(address);
  }

  /** Tells `gv` which positions of the list are linked. */
  publishLinks(printers: PrinterSetting[] = this.gv.printer_setting) {
    this.gv.bluetoothConnectState = printers.map(({ type, ip }) => type === 'Bluetooth' && this.isLinked(ip));
  }

  private async printAgain(address: string, bytes: Uint8Array) {
    const target = await this.connect(address);
    if (!target) throw new Error('The printer was added on a device of another kind.');
    await this.writePieces(address, target, bytes).catch(error => this.giveUp(error));
  }

  private async writePieces(address: string, { service, characteristic }: WriteTarget, bytes: Uint8Array) {
    for (let start = 0; start < bytes.length; start += PIECE_BYTES)
      await this.central.write(address, service, characteristic, bytes.subarray(start, start + PIECE_BYTES));
  }

  /** A job and a lost link may both want the same printer back; they share the attempts. */
  private once(address: string, link: () => Promise<WriteTarget>) {
    const linking = this.connecting.get(address) ?? link().finally(() => this.connecting.delete(address));
    this.connecting.set(address, linking);
    return linking;
  }

  private async attempt(address: string, retries: number): Promise<WriteTarget> {
    try {
      const characteristics = await this.central.connect(address, () => this.regain(address, retries));
      this.mark(address, true);
      this.noteOwn(address, true);
      return writeTargetAmong(characteristics);
    } catch (error) {
      return this.retry(address, retries + 1, error);
    }
  }

  private async retry(address: string, number: number, error: unknown) {
    this.mark(address, false);
    if (number > RETRIES) this.giveUp(error);
    this.staff.retrying(`Connecting to Bluetooth printer - Retrying..${number}`);
    await pause(RETRY_PAUSE_MS);
    return this.attempt(address, number);
  }

  private regain(address: string, retries: number) {
    if (!this.isLinked(address)) return;
    const linking = this.once(address, () => this.retry(address, retries + 1, new Error('The link was lost.')));
    linking.catch(error => console.warn('The Bluetooth printer is gone.', error));
  }

  private giveUp(error: unknown): never {
    void this.staff.tell({
      header: 'Bluetooth printer is not available',
      message:
        'Bluetooth printer is not available or not connect with this device.\nYour bluetooth printer may connect with other device.\n\n' +
        'Please check your connection or which device connected with.',
    });
    throw error;
  }

  private noteOwn(address: string, isOwn: boolean) {
    this.own
      .change(list => [...list.filter(each => each !== address), ...(isOwn ? [address] : [])])
      .catch(error => console.warn('After a restart, this printer gets no stickers.', error));
  }

  private mark(address: string, linked: boolean) {
    if (linked) this.linked.add(address);
    else this.linked.delete(address);
    this.publishLinks();
  }
}

/** Of those that take plain writes, the one that can do most. */
function writeTargetAmong(characteristics: Characteristic[]): WriteTarget {
  const [best] = characteristics
    .filter(({ properties }) => properties.includes('Write') && !properties.includes('AuthenticateSignedWrites'))
    .sort((one, other) => other.properties.length - one.properties.length);
  return { service: best?.service ?? '', characteristic: best?.characteristic ?? '' };
}
