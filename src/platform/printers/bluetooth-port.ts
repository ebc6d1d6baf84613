import { inject, Injectable, NgZone } from '@angular/core';
import type { Observable } from 'rxjs';
import { simulatedPlatform } from '../shell/shell-kind';
import { PluginBluetooth } from './bluetooth-plugin';
import { PretendedBluetooth } from './bluetooth-pretended';
import { paperOfTheLocalCloud } from './pretended';

export interface BluetoothDevice {
  /** A MAC address on Android, a UUID on iOS. */
  id: string;
  name?: string;
}

export interface Characteristic {
  service: string;
  characteristic: string;
  /** "Read", "Write", "WriteWithoutResponse", "Notify", "AuthenticateSignedWrites" and so on. */
  properties: string[];
}

/** The device's Bluetooth LE central. */
@Injectable({ providedIn: 'root', useFactory: centralOfThisDevice })
export abstract class BluetoothPort {
  /** "android", "ios" or "web": each names the same printer differently. */
  abstract readonly platform: string;
  abstract isEnabled(): Promise<boolean>;
  /** Reports devices, some of them again and again, until the subscriber leaves. */
  abstract scan(): Observable<BluetoothDevice>;
  /** `lost` is called when the link ends later, for whatever reason. */
  abstract connect(id: string, lost: () => void): Promise<Characteristic[]>;
  /** Ends when the printer has confirmed the bytes. */
  abstract write(id: string, service: string, characteristic: string, bytes: Uint8Array): Promise<void>;
  abstract disconnect(id: string): Promise<void>;
}

function centralOfThisDevice(): BluetoothPort {
  const platform = simulatedPlatform();
  if (!platform) return new PluginBluetooth(inject(NgZone));
  const central = new PretendedBluetooth(platform, paperOfTheLocalCloud('Bluetooth'));
  Object.assign(globalThis, { bluetoothPrinter: central });
  return central;
}
