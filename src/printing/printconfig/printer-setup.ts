import { Injectable } from '@angular/core';
import { Held } from '#platform';
import { UsbPort } from '#platform/printers';
import type { PrinterSetting } from '#records';
import { Dialogs, Messages, modal } from '#ui';
import { BluetoothService } from '../bluetooth.service';
import { PrintTransport } from '../print-transport';
import { transportOf } from '../printer-choice';
import { newPrinter, type PrinterLink, relink } from './printer-records';

/** Empty when none was chosen. */
export type PrinterKind = 'USB' | 'Bluetooth' | 'wifi' | '';

interface Typed {
  name: string;
  ip: string;
}

export const TOAST_MS = 3000;

const bluetoothPickerModal = modal(() => import('../bluetooth-picker/bluetooth-picker.page').then(m => m.BluetoothPickerPage), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
});

/** The talk by which a printer is added or given another address, and the beep that proves the link. */
@Injectable({ providedIn: 'root' })
export class PrinterSetup {
  /** Released by the page that began the talk, when it goes. */
  readonly held = new Held();
  private readonly messages: Messages;

  constructor(
    messages: Messages,
    private readonly dialogs: Dialogs,
    private readonly bluetoothService: BluetoothService,
    private readonly usb: UsbPort,
    private readonly transport: PrintTransport,
  ) {
    this.messages = messages.withDefaults({ toast: { duration: TOAST_MS } });
  }

  async add(printers: PrinterSetting[], askKind: () => Promise<PrinterKind>): Promise<void> {
    const known = await this.findPrinter(await askKind());
    const typed = known && (await this.ask('Add new Printer', known, !!known.ip));
    if (!typed) return;
    if (!this.isComplete(typed)) return typed.name || typed.ip ? undefined : this.add(printers, askKind);

    let link = await this.linkOf(typed);
    if (link?.type === 'Bluetooth') {
      const target = await this.connect(link);
      link = target && { ...link, ...target };
    }
    if (!link) return;
    printers.push(newPrinter(link));
    this.done(link, 'Added.');
  }

  async edit(printer: PrinterSetting, shown: Typed): Promise<void> {
    const typed = await this.ask('Printer', shown);
    if (!typed) return;
    if (!this.isComplete(typed)) return this.edit(printer, typed);

    const link = await this.linkOf(typed);
    if (!link) return;
    relink(printer, link);
    if (link.type !== 'Bluetooth' || (await this.connect(link))) this.done(link, 'Updated.');
  }

  /** What is known of the new printer before anything is typed. */
  private async findPrinter(kind: PrinterKind): Promise<Typed | undefined> {
    if (kind === 'wifi') return { name: '', ip: '' };
    if (kind === 'USB') return { name: '', ip: 'USB' };
    if (kind !== 'Bluetooth') return undefined;
    const { data: device } = await this.dialogs.open(this.held, bluetoothPickerModal, {});
    return device ? { name: device.name ?? '', ip: device.id } : undefined;
  }

  private async ask(subHeader: string, { name, ip }: Typed, addressIsFixed = false): Promise<Typed | undefined> {
    const answer = await this.messages.form({
      subHeader,
      fields: {
        name: { placeholder: 'Printer desc or nickname', value: name },
        ip: { placeholder: 'IP address of printer / or USB', value: ip, disabled: addressIsFixed },
      },
      buttons: ['Cancel', 'Done'],
    });
    return answer && { name: answer.values.name, ip: answer.values.ip.trim() };
  }

  private isComplete({ name, ip }: Typed) {
    const complete = !!(name.trim() && ip);
    if (!complete) this.messages.toast('Please fill in both field.');
    return complete;
  }

  /** Undefined when it is to be a USB printer and none is chosen. */
  private async linkOf(typed: Typed): Promise<PrinterLink | undefined> {
    const link = { ...typed, type: transportOf(typed.ip) };
    if (link.type !== 'Usb') return link;
    try {
      const device = await this.usb.choose();
      return device && { ...link, ...device };
    } catch (error) {
      console.warn('The USB chooser did not open.', error);
      this.messages.toast('USB printers cannot be used on this device.', { color: 'danger' });
      return undefined;
    }
  }

  /** The link tells of its failures itself. */
  private connect({ ip }: PrinterLink) {
    return this.bluetoothService.connect(ip).catch(() => undefined);
  }

  private done(link: PrinterLink, message: string) {
    this.messages.toast(message);
    if (link.type !== 'Bluetooth') void this.transport.print(link, job => job.buzzer());
  }
}
