/*
 * Plays a USB printer that hands its jobs to a paper function. Setting choosing or sending decides
 * how later calls turn out.
 */
import { answerAs, type Behaviour, type Paper } from './pretended';
import type { UsbIdentity, UsbPort } from './usb-port';

/** A USB printer for the simulated shell (`usbPrinter` in its console) and for tests. */
export class PretendedUsb implements UsbPort {
  readonly isPresent = true;
  choosing: Behaviour | 'cancel' = 'succeed';
  sending: Behaviour = 'succeed';
  readonly device = { vendorId: 4617, productId: 1, serialNumber: 'PRETENDED-1' };

  constructor(private readonly paper: Paper) {}

  async choose() {
    if (this.choosing === 'cancel') return undefined;
    await answerAs(this.choosing);
    return this.device;
  }

  async send({ serialNumber }: UsbIdentity, bytes: Uint8Array) {
    // An identity with another serial number, or with none, gets 'refuse' whatever sending says.
    await answerAs(serialNumber === this.device.serialNumber ? this.sending : 'refuse');
    this.paper(bytes);
  }
}
