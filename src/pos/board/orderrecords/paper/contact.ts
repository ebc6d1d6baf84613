import { dialNumber } from '#records';
import { askOnce } from '#ui';
import { copyClipboard } from '#ui/dial';
import type { Board } from '../../board';

export type Contact = string | null | undefined;
export type Reach = (contact: Contact, text: boolean) => unknown;

export async function contactTo(board: Board, contact: Contact, dial: Reach) {
  const ask = () => board.messages.sheet({ header: 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
  const way = await askOnce(board.heldInView, 'contact', ask);
  if (way) await (way === 'Copy' ? copyNumber(board, contact) : dial(contact, way === 'SMS'));
}

/** Staff are told when there is none. */
function numberOf(board: Board, contact: Contact) {
  const number = dialNumber(contact);
  if (!number) board.presentToast('No contact number found. []');
  return number;
}

export async function calltodriver(board: Board, contact: Contact, text: boolean) {
  const number = numberOf(board, contact);
  if (number) await board.shell.outside.openInSystem(`${text ? 'sms' : 'tel'}:${number}`);
}

export async function copyNumber(board: Board, contact: Contact) {
  const digits = numberOf(board, contact).replace('+', '');
  if (digits) await copyClipboard(board, digits, `Contact. ${digits} has been copied.`);
}
