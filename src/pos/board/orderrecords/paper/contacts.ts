import { inject } from '@angular/core';
import { mapAddress, Shell } from '#platform';
import type { Docket } from '#pos/orders';
import { dialNumber, shopPath } from '#records';
import { tellFailure } from '#ui';
import { copyClipboard, dial, writeMail } from '#ui/dial';
import { BoardPart } from '../board-part';

export type Contact = string | null | undefined;

export type Reach = (contact: Contact, text: boolean) => unknown;

/** Reaching the customer, the driver, the delivery address and the shop of a docket. */
export class Contacts extends BoardPart {
  readonly shell = inject(Shell);

  copyClipboard(text: string, message = 'Copied on clipboard.') {
    return copyClipboard(this, text, message);
  }

  mailTo(email?: string | null) {
    if (email) writeMail(this.shell, email);
  }

  async contactTo(contact: Contact, dial: Reach = (to, text) => this.calltodriver(to, text)) {
    const ask = () => this.messages.sheet({ header: 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
    const way = await this.screen.ask('contact', ask);
    if (way) await (way === 'Copy' ? this.copyNumber(contact) : dial(contact, way === 'SMS'));
  }

  /** Staff are told when there is none. */
  private numberOf(contact: Contact) {
    const number = dialNumber(contact);
    if (!number) this.screen.presentToast('No contact number found. []');
    return number;
  }

  async calltodriver(contact: Contact, text = false) {
    const number = this.numberOf(contact);
    if (number) await this.shell.outside.openInSystem(`${text ? 'sms' : 'tel'}:${number}`);
  }

  async copyNumber(contact: Contact) {
    const digits = this.numberOf(contact).replace('+', '');
    if (digits) await copyClipboard(this, digits, `Contact. ${digits} has been copied.`);
  }

  async contactToCustomer(name: Contact, contact: Contact, email: Contact) {
    const byPhone = [
      { text: 'Call', value: () => this.calltodriver(contact) },
      { text: 'SMS', value: () => this.calltodriver(contact, true) },
      { text: 'Copy Number', value: () => this.copyNumber(contact) },
    ];
    const byMail = (address: string) => [
      { text: 'Send Email', value: () => this.mailTo(address) },
      { text: 'Copy Email', value: () => this.copyClipboard(address, `Email. ${address} has been copied.`) },
    ];
    const header = [name, contact, email].filter(Boolean).join(' | ');
    const buttons = [...(contact ? byPhone : []), ...(email ? byMail(email) : []), 'Cancel' as const];
    const chosen = await this.screen.ask('contact', () => this.messages.sheet({ header, buttons }));
    if (typeof chosen === 'function') chosen();
  }

  call(contact: Contact, sms = false) {
    dial(this, contact, { sms, withoutNumber: 'No contact number found.' });
  }

  sms(contact: Contact) {
    this.call(contact, true);
  }

  async callshop(shopkey: string) {
    try {
      this.call((await this.db.get(shopPath(shopkey)))?.contact);
    } catch (error) {
      tellFailure(this.messages, 'The number could not be looked up.', error);
    }
  }

  gotomap({ customer, customer_position }: NonNullable<Docket['deliveryinfo']> = {}) {
    const { shell } = this;
    return shell.outside.openInSystem(mapAddress({ address: customer?.address, position: customer_position }, shell.platform));
  }
}
