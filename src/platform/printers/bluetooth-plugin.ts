/*
 * Reaches Bluetooth LE printers through the Capacitor plug-in. Every call first goes through
 * `client`, which imports and initializes the plug-in once and shares the result. Devices found
 * and lost links are reported inside Angular's zone, so that the screen follows them.
 */
import type { NgZone } from '@angular/core';
import type { BleCharacteristicProperties } from '@capacitor-community/bluetooth-le';
import { Capacitor } from '@capacitor/core';
import { Observable } from 'rxjs';
import type { BluetoothDevice, BluetoothPort } from './bluetooth-port';

function propertyNames(properties: BleCharacteristicProperties): string[] {
  // Keeps the names of the properties that are present, with a capital: `{ read: false, write:
  // true }` gives "Write". The signed kind needs its own case, as its name differs in more than
  // the first letter.
  return Object.entries(properties)
    .filter(([, present]) => present)
    .map(([name]) => (name === 'authenticatedSignedWrites' ? 'AuthenticateSignedWrites' : name[0].toUpperCase() + name.slice(1)));
}

async function startClient() {
  const { BleClient } = await import('@capacitor-community/bluetooth-le');
  await BleClient.initialize({ androidNeverForLocation: true });
  return BleClient;
}

/** The shell's Bluetooth LE plug-in, which in a browser uses what the browser has. */
export class PluginBluetooth implements BluetoothPort {
  readonly platform = Capacitor.getPlatform();
  private started?: ReturnType<typeof startClient>;

  constructor(private readonly zone: NgZone) {}

  async isEnabled() {
    return (await this.client()).isEnabled();
  }

  scan() {
    return new Observable<BluetoothDevice>(subscriber => {
      const scanning = this.client().then(async client => {
        // No filter is set, so every device in reach is reported, and may come without a name.
        await client.requestLEScan({}, ({ device, localName }) =>
          this.zone.run(() => subscriber.next({ id: device.deviceId, name: localName ?? device.name })),
        );
        return client;
      });
      scanning.catch(error => subscriber.error(error));
      // Waits for the start before stopping, so a subscriber who leaves early does not leave a
      // scan running. A failed start has nothing to stop.
      return () => void scanning.then(client => client.stopLEScan()).catch(() => undefined);
    });
  }

  async connect(id: string, lost: () => void) {
    const client = await this.client();
    // After a restart, iOS connects only to a device that it has been asked about.
    await client.getDevices([id]);
    await client.connect(id, () => this.zone.run(lost));
    return (await client.getServices(id)).flatMap(service =>
      service.characteristics.map(({ uuid, properties }) => ({
        service: service.uuid,
        characteristic: uuid,
        properties: propertyNames(properties),
      })),
    );
  }

  async write(id: string, service: string, characteristic: string, bytes: Uint8Array) {
    // `slice` copies the bytes into a buffer of their own. Without it, a 20-byte view into a
    // 200-byte buffer would send all 200.
    await (await this.client()).write(id, service, characteristic, new DataView(bytes.slice().buffer));
  }

  async disconnect(id: string) {
    await (await this.client()).disconnect(id);
  }

  /** Starting asks for the permission; after a refusal it is asked for again next time. */
  private client() {
    // The promise itself is kept, so calls made during the start share it instead of starting
    // again.
    return (this.started ??= startClient().catch(error => {
      this.started = undefined;
      throw error;
    }));
  }
}
