import type { Booking, BookingOptions } from '../booking';
import { inCents } from '../money';

const PROCESSING_FEE = 0.03;

/** In cents. */
export interface Deposit {
  deposit: number;
  fee: number;
  charge: number;
}

export const partySize = ({ adults, children }: Pick<Booking, 'adults' | 'children'>) => (adults ?? 0) + (children ?? 0);

/** Nothing where the shop asks for none, or has named no amount. */
export function depositFor({ onDeposit, amountDeposit }: BookingOptions, party: Pick<Booking, 'adults' | 'children'>): Deposit | undefined {
  const deposit = inCents(Number(amountDeposit) * partySize(party));
  if (!onDeposit || !(deposit > 0)) return undefined;
  const fee = Math.round(deposit * PROCESSING_FEE);
  return { deposit, fee, charge: deposit + fee };
}

/** "changed": the shop now asks for another deposit than the guest was shown, and nothing was charged. */
export interface DepositAnswer {
  result: 'success' | 'failed' | 'incomplete' | 'changed';
}

/** A wallet's payment waits for the browser to confirm it with the secret. A booking that is paid already gets none. */
export type WalletAnswer = Partial<DepositAnswer> & { client_secret?: string };
