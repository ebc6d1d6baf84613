/// <reference types="w3c-web-usb" />
import type { UsbIdentity, UsbPort } from './usb-port';

const PRINTER_CLASS = 7;

/** The browser's own USB interface. It reaches the devices that a person has picked in the chooser before. */
export class BrowserUsb implements UsbPort {
  readonly isPresent = !!globalThis.navigator?.usb;

  async choose() {
    try {
      const { vendorId, productId, serialNumber } = await navigator.usb.requestDevice({ filters: [] });
      return { vendorId, productId, serialNumber };
    } catch (error) {
      if (error instanceof DOMException && error.name === 'NotFoundError') return undefined;
      throw error;
    }
  }

  async send({ vendorId, productId, serialNumber }: UsbIdentity, bytes: Uint8Array) {
    const device = (await navigator.usb.getDevices()).find(
      each => each.vendorId === vendorId && each.productId === productId && (!serialNumber || each.serialNumber === serialNumber),
    );
    if (!device) throw new Error('The USB printer is not plugged into this device.');
    await device.open();
    try {
      if (!device.configuration) await device.selectConfiguration(device.configurations[0].configurationValue);
      const { interfaceNumber, endpointNumber } = inletOf(device);
      await device.claimInterface(interfaceNumber);
      const { status } = await device.transferOut(endpointNumber, bytes.slice());
      if (status !== 'ok') throw new Error(`The USB printer did not take the job: ${status}.`);
    } finally {
      // An open device belongs to this tab alone.
      await device.close();
    }
  }
}

/** Where print data goes in. Not every printer declares itself as one. */
function inletOf(device: USBDevice) {
  const inlets = (device.configuration?.interfaces ?? []).flatMap(({ interfaceNumber, alternate }) =>
    alternate.endpoints
      .filter(({ direction, type }) => direction === 'out' && type === 'bulk')
      .map(({ endpointNumber }) => ({ interfaceNumber, endpointNumber, printer: alternate.interfaceClass === PRINTER_CLASS })),
  );
  if (!inlets.length) throw new Error('The USB device is not a printer.');
  return inlets.find(inlet => inlet.printer) ?? inlets[0];
}
