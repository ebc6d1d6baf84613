import { HOUR_MS, moneyText } from '#records';
import type { Resources } from '../../function';
import { tellStaff } from '../../tell-staff';

/** The card gateway knows the name of a request for a day. Asked again after that, it would move the money once more. */
export const isForgotten = (askedDate: Date, now: Date) => now.getTime() - askedDate.getTime() > 23 * HOUR_MS;

/** Nobody but staff can then find out whether a guest has paid. `goods` is "#12", or "a deposit". */
export const tellOfForgotten = (shopkey: string, attempt: string, cents: number, goods: string, { documents }: Resources) =>
  tellStaff(
    documents,
    shopkey,
    `forgotten-${attempt}`,
    `Nobody knows whether a guest's card has paid ${moneyText(cents / 100)} for ${goods}. Please look for ${attempt} in the card gateway's console, and give back what was paid.`,
  );
