/*
 * Checks BrowserUsb against a made-up navigator.usb. plugIn offers two devices that differ only in
 * their serial number and returns a log of the calls made on them, from which a test reads the
 * device, the interface and the order.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { BrowserUsb } from './usb-browser';

const inlet = (interfaceNumber: number, interfaceClass: number, endpointNumber: number) => ({
  interfaceNumber,
  alternate: {
    interfaceClass,
    endpoints: [
      { direction: 'in', type: 'bulk', endpointNumber: 9 },
      { direction: 'out', type: 'bulk', endpointNumber },
    ],
  },
});

/** Two printers of one make, each with a service interface before its printer interface. */
function plugIn(status = 'ok') {
  const calls: string[] = [];
  const devices = ['first', 'second'].map(serialNumber => ({
    vendorId: 1,
    productId: 2,
    serialNumber,
    configuration: { interfaces: [inlet(0, 255, 1), inlet(1, 7, 3)] },
    open: async () => calls.push(`open ${serialNumber}`),
    claimInterface: async (number: number) => calls.push(`claim ${number}`),
    // push returns the new length, which is at least 1 here, so the expression goes on to the
    // status.
    transferOut: async (endpoint: number, bytes: Uint8Array) => calls.push(`${bytes.length} bytes to ${endpoint}`) && { status },
    close: async () => calls.push('close'),
  }));
  // This is how a browser reports a chooser that was closed without a choice.
  const requestDevice = () => Promise.reject(new DOMException('No device selected.', 'NotFoundError'));
  vi.stubGlobal('navigator', { usb: { getDevices: async () => devices, requestDevice } });
  onTestFinished(() => void vi.unstubAllGlobals());
  return calls;
}

const second = { vendorId: 1, productId: 2, serialNumber: 'second' };

it("sends to the printer interface of the record's own device", async () => {
  const calls = plugIn();
  await new BrowserUsb().send(second, new Uint8Array(5));
  // Interface 0 also has a bulk endpoint, 1, but class 255. Class 7 decides for interface 1 and
  // endpoint 3.
  expect(calls).toEqual(['open second', 'claim 1', '5 bytes to 3', 'close']);
});

it('fails, and lets the device go, when it stalls', async () => {
  const calls = plugIn('stall');
  await expect(new BrowserUsb().send(second, new Uint8Array(5))).rejects.toThrow('stall');
  expect(calls.at(-1)).toBe('close');
});

it('takes a closed chooser for no choice', async () => {
  plugIn();
  expect(await new BrowserUsb().choose()).toBeUndefined();
});
