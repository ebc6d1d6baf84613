/*
 * Lists printers from a running scan, links the one that is tapped and closes with it. Tapping a
 * device ends the link to a different one tapped before, so the page keeps at most the last link.
 * Confirming leaves that link up for later printing, while cancelling ends it along with the scan.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { Held } from '#platform';
import type { BluetoothDevice } from '#platform/printers';
import { Dialogs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { BluetoothService, isProvided, type WriteTarget } from '../bluetooth.service';
import { INITIALISE } from '../commands/initialise';
import '../icons';

type Listed = BluetoothDevice & { selected?: boolean };

/** Finds a Bluetooth printer and links it. */
@Component({
  selector: 'app-bluetooth',
  imports: [UiModule],
  templateUrl: './bluetooth-picker.page.html',
  styleUrl: './bluetooth-picker.page.scss',
})
export class BluetoothPickerPage implements OnInit {
  /**
   * Null means cancelled. The write target is absent when the device was tapped but not linked.
   */
  declare readonly closesWith: (BluetoothDevice & Partial<WriteTarget>) | null;

  private readonly bluetoothService = inject(BluetoothService);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  devices: Listed[] = [];
  /** The device tapped last. */
  device?: BluetoothDevice & Partial<WriteTarget>;
  /** That device is linked. */
  connectStatus = false;
  loading = true;
  scanFailed = false;
  private readonly held = new Held(inject(DestroyRef));

  ngOnInit() {
    // Starts with the supplied printers only; `viewAll` clears the list and scans again for every
    // device with a name.
    this.scan(isProvided);
  }

  viewAll() {
    this.scan(() => true);
  }

  async selectDevice(listed: Listed) {
    const { id, name } = listed;
    // Has to run before `device` and `connectStatus` change, because `unlink` reads both to find
    // the old link.
    if (this.device?.id !== id) this.unlink();
    this.loading = this.connectStatus = false;
    for (const each of this.devices) each.selected = false;
    this.device = { id, name };
    // A failed link and an address from the other platform both end as undefined. `connect` has
    // already told the person, so nothing more is shown here.
    const target = await this.messages.while(this.bluetoothService.connect(id), 'Connecting....').catch(() => undefined);
    this.held.release('scan');
    if (!target) return;
    this.connectStatus = listed.selected = true;
    this.device = { id, name, ...target };
    // Not awaited, since the link already stands. `print` does its own second try, and a final
    // failure is just logged.
    this.bluetoothService
      .print(id, target.service, target.characteristic, Uint8Array.from(INITIALISE))
      .catch(error => console.warn('bluetooth printer error: ', error));
  }

  selectAndReturnDevice() {
    if (this.device) void this.dialogs.close(this, this.device, 'confirm');
  }

  cancel() {
    this.held.release('scan');
    this.unlink();
    void this.dialogs.close(this, null, 'cancel');
  }

  private unlink() {
    if (this.device && this.connectStatus) void this.bluetoothService.disconnect(this.device.id);
  }

  private scan(wanted: (device: BluetoothDevice) => boolean) {
    this.devices = [];
    this.scanFailed = false;
    this.held.open('scan', () =>
      this.bluetoothService.bluetoothScan().subscribe({
        next: device => {
          // A device can report many times during one scan, so its id decides whether it is new.
          // The copy keeps `selected` off the object that the scan delivered.
          if (wanted(device) && !this.devices.some(({ id }) => id === device.id)) this.devices.push({ ...device });
        },
        error: error => {
          console.warn('The scan for printers failed.', error);
          this.scanFailed = true;
        },
      }),
    );
  }
}
