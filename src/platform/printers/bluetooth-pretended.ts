/*
 * Plays Bluetooth printers in memory. Three switches, for scanning, connecting and writing, decide
 * how it answers, and can be changed at any time. A device has to be connected before it accepts a
 * write, because `links` records who is connected. Accepted bytes go to the `paper` function.
 */
import { concat, from, NEVER, type Observable, throwError } from 'rxjs';
import type { ShellPlatform } from '../shell/shell-kind';
import type { BluetoothDevice, BluetoothPort, Characteristic } from './bluetooth-port';
import { answerAs, type Behaviour, type Paper } from './pretended';

const NEARBY: Record<ShellPlatform, BluetoothDevice[]> = {
  android: [
    { id: '66:22:4A:10:C3:01', name: 'CB-80 Printer' },
    { id: '66:22:4A:10:C3:02', name: 'Label Printer' },
    { id: '66:22:4A:10:C3:03' },
  ],
  ios: [
    { id: '7B1E6A52-90C4-4D0B-8E11-3F5A2C9D0001', name: 'CB-80 Printer' },
    { id: '7B1E6A52-90C4-4D0B-8E11-3F5A2C9D0002', name: 'Label Printer' },
    { id: '7B1E6A52-90C4-4D0B-8E11-3F5A2C9D0003' },
  ],
};

/** Bluetooth printers for the simulated shell (`bluetoothPrinter` in its console) and for tests. */
export class PretendedBluetooth implements BluetoothPort {
  scanning: Behaviour = 'succeed';
  connecting: Behaviour = 'succeed';
  writing: Behaviour = 'succeed';
  devices: BluetoothDevice[];
  characteristics: Characteristic[] = [
    { service: '18f0', characteristic: '2af0', properties: ['Notify'] },
    { service: '18f0', characteristic: '2af1', properties: ['Write', 'WriteWithoutResponse'] },
  ];
  /** For each linked device, whom to tell when the link ends. */
  readonly links = new Map<string, () => void>();

  constructor(
    public platform: ShellPlatform,
    private readonly paper: Paper,
  ) {
    // The list is shared with other instances for the platform, so assign a new array rather than
    // changing this one.
    this.devices = NEARBY[platform];
  }

  async isEnabled() {
    // "silent" counts as enabled: Bluetooth is on, but the scan finds nothing.
    return this.scanning !== 'refuse';
  }

  scan(): Observable<BluetoothDevice> {
    if (this.scanning === 'refuse') return throwError(() => new Error('Bluetooth is off.'));
    // `NEVER` keeps the scan open after the last device, as a real one stays open until the
    // subscriber leaves.
    return concat(from(this.scanning === 'silent' ? [] : this.devices), NEVER);
  }

  async connect(id: string, lost: () => void) {
    // An unknown id is refused whatever `connecting` says. When silent this never ends, so no link
    // is recorded.
    await answerAs(this.devices.some(device => device.id === id) ? this.connecting : 'refuse');
    this.links.set(id, lost);
    return this.characteristics;
  }

  async write(id: string, service: string, characteristic: string, bytes: Uint8Array) {
    const known = this.characteristics.some(each => each.service === service && each.characteristic === characteristic);
    // Both the characteristic and the link must be known. Refused or silent writes do not reach
    // the paper.
    await answerAs(known && this.links.has(id) ? this.writing : 'refuse');
    this.paper(bytes);
  }

  /** Also what happens when the printer is carried away. */
  async disconnect(id: string) {
    const lost = this.links.get(id);
    // Removed before `lost` is called, so a second disconnect tells nobody, and a link made anew
    // inside `lost` is kept.
    this.links.delete(id);
    lost?.();
  }
}
