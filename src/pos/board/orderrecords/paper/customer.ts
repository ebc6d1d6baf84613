/** Reaching the customer, the delivery address and the shop of a docket. */
import { mapAddress } from '#platform';
import type { Docket } from '#pos/orders';
import { shopPath } from '#records';
import { askOnce, tellFailure } from '#ui';
import { dial } from '#ui/dial';
import type { Board } from '../../board';
import type { Contact } from './contact';

export async function contactToCustomer(board: Board, name: Contact, contact: Contact, email: Contact) {
  const byPhone = [
    { text: 'Call', value: () => board.calltodriver(contact) },
    { text: 'SMS', value: () => board.calltodriver(contact, true) },
    { text: 'Copy Number', value: () => board.copyNumber(contact) },
  ];
  const byMail = (address: string) => [
    { text: 'Send Email', value: () => board.mailTo(address) },
    { text: 'Copy Email', value: () => board.copyClipboard(address, `Email. ${address} has been copied.`) },
  ];
  const header = [name, contact, email].filter(Boolean).join(' | ');
  const buttons = [...(contact ? byPhone : []), ...(email ? byMail(email) : []), 'Cancel' as const];
  const chosen = await askOnce(board.heldInView, 'contact', () => board.messages.sheet({ header, buttons }));
  if (typeof chosen === 'function') chosen();
}

export const call = (board: Board, contact: Contact, sms = false) =>
  dial(board, contact, { sms, withoutNumber: 'No contact number found.' });

export async function callShop(board: Board, shopkey: string) {
  try {
    board.call((await board.db.get(shopPath(shopkey)))?.contact);
  } catch (error) {
    tellFailure(board.messages, 'The number could not be looked up.', error);
  }
}

export function showOnMap({ shell }: Board, { customer, customer_position }: NonNullable<Docket['deliveryinfo']> = {}) {
  return shell.outside.openInSystem(mapAddress({ address: customer?.address, position: customer_position }, shell.platform));
}
