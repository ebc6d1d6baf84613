import { Injectable } from '@angular/core';
import { simulatedPlatform } from '../shell/shell-kind';
import { paperOfTheLocalCloud } from './pretended';
import { BrowserUsb } from './usb-browser';
import { PretendedUsb } from './usb-pretended';

export interface UsbIdentity {
  vendorId?: number;
  productId?: number;
  serialNumber?: string | null;
}

/** The way to printers on a USB cable. */
@Injectable({ providedIn: 'root', useFactory: usbOfThisDevice })
export abstract class UsbPort {
  /** The shell's web view and some browsers have no USB. */
  abstract readonly isPresent: boolean;
  /** Opens the device chooser, which only a tap may do. Undefined when nothing was chosen; fails where there is no USB. */
  abstract choose(): Promise<UsbIdentity | undefined>;
  abstract send(printer: UsbIdentity, bytes: Uint8Array): Promise<void>;
}

function usbOfThisDevice(): UsbPort {
  if (!simulatedPlatform()) return new BrowserUsb();
  const usb = new PretendedUsb(paperOfTheLocalCloud('USB'));
  Object.assign(globalThis, { usbPrinter: usb });
  return usb;
}
