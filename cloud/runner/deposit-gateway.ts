import type { DepositGateway } from '../functions/outside';
import { authorised } from './bank';

const secretOf = (reference: string, attempt: string) => [reference, attempt, authorised(`${reference}/${attempt}`).pspReference].join('/');

/** The local cloud's card gateway. The app's local card field and wallets put the test card's name into their tokens. */
export const testGateway: DepositGateway = {
  async charge({ attempt, source, keepCard }) {
    const [, card] = ('token' in source ? source.token : 'pmid' in source ? source.pmid : source.applePay).split('_');
    // A card that insists on the bank's check cannot be charged in one step.
    if (card === 'refused' || card === 'challenged') return { status: 'refused' };
    if (card !== 'authorised' && card !== 'cut') return { status: 'cancelled' };
    const keptCard =
      keepCard && 'token' in source
        ? { cid: `cus_${attempt}`, pmid: `pm_${card}_${attempt}`, brand: source.brand, last4: source.last4 }
        : undefined;
    return { ...authorised(attempt), keptCard, losesAnswer: card === 'cut' };
  },

  prepare: async ({ reference, attempt }) => secretOf(reference, attempt),

  // The local wallet reports in the gateway's place, and signs with the payment's secret.
  async readPayment(event, isPrepared) {
    const secret = event.text('client_secret', 4000);
    const [reference, attempt] = secret.split('/');
    const isOurs = secret === secretOf(reference, attempt) && (await isPrepared({ reference, attempt }));
    return isOurs ? { reference, attempt, pspReference: authorised(attempt).pspReference } : undefined;
  },
};
