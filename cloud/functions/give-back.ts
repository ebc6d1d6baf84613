// What is done about a guest's money that has bought nothing, where the card gateway alone cannot put it right.
import { HOUR_MS, moneyText } from '#records';
import { CloudError } from '../errors';
import type { Resources } from './function';
import type { CardGateway } from './outside';
import { tellStaff, tellStaffDaily } from './tell-staff';

interface Payment {
  /** Missing when the order is gone: then nobody can be told. */
  shopkey?: string;
  cents: number;
  /** "a booking that was not made", "#12" */
  goods: string;
}

/** Fails until the money is on its way, so that whoever asks tries again. Staff are told when the gateway refuses: it may take a person. */
export async function giveBack(gateway: Pick<CardGateway, 'release'>, pspReference: string, payment: Payment, resources: Resources) {
  try {
    await gateway.release(pspReference);
  } catch (error) {
    if (!(error instanceof CloudError) || error.status !== 'FAILED_PRECONDITION') throw error;
    const { shopkey, cents, goods } = payment;
    const message = `The card gateway does not give back the ${moneyText(cents / 100)} that a guest has paid for ${goods}. Please do that in its console: ${pspReference}.`;
    if (shopkey) await tellStaffDaily(shopkey, `unneeded-${pspReference}`, message, resources);
    throw new CloudError('UNAVAILABLE', 'The payment was not given back yet.');
  }
}

/** The gateway knows a name for a day. Asked again after that, it would charge the card once more. */
export const isForgotten = (askedDate: Date, now: Date) => now.getTime() - askedDate.getTime() > 23 * HOUR_MS;

export async function tellForgotten(attempt: string, { shopkey, cents, goods }: Payment, { documents }: Resources) {
  const message = `The card gateway did not say whether a guest has paid ${moneyText(cents / 100)} for ${goods}. Please look for ${attempt} in its console, and give back what was paid.`;
  if (shopkey) await tellStaff(documents, shopkey, `forgotten-${attempt}`, message);
}
