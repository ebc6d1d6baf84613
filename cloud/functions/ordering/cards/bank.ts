import { type ChallengeOutcome, testCardOf, UNENCRYPTED } from '#records/payment';
import type { Input } from '../../../input';
import type { Resources } from '../../function';
import { authorise } from './authorise';
import { book, type Card, type OpenCharge, refuse } from './ledger';

// The local cloud's bank. It knows only the test cards, and each does what its name says.

/** The order that waits for the bank's check has the prices of this long ago at most. */
const CHALLENGE_MS = 15 * 60_000;

export function enteredCard(method: Input): Card | undefined {
  const read = (field: string) => method.optionalText(field, 10_000)?.replace(UNENCRYPTED, '') ?? '';
  const number = read('encryptedCardNumber');
  const testCard = testCardOf(number);
  return (
    testCard && {
      type: method.oneOf('type', ['scheme', 'applepay', 'googlepay']),
      testCard,
      lastFour: number.slice(-4),
      expiryMonth: read('encryptedExpiryMonth').slice(0, 2),
      expiryYear: read('encryptedExpiryYear').slice(0, 4),
    }
  );
}

export function presentCard(charge: OpenCharge, resources: Resources) {
  const { documents } = resources;
  switch (charge.purchase.card.testCard) {
    case 'refused':
      return refuse(documents, charge, 'Not enough balance');
    case 'failing':
      return book(documents, { ...charge, status: 'refused', result: { resultCode: 'Error' } });
    case 'pending':
      return book(documents, { ...charge, status: 'pending', result: { resultCode: 'Pending' } });
    case 'challenged': {
      const action = { type: 'threeDS2', paymentData: charge.attempt };
      return book(documents, { ...charge, status: 'challenged', result: { resultCode: 'ChallengeShopper', action } });
    }
    default:
      return authorise(charge, resources);
  }
}

export function endChallenge(charge: OpenCharge, details: Input, resources: Resources) {
  const { documents, now } = resources;
  const outcome = details.oneOf<ChallengeOutcome>('threeDSResult', ['approved', 'failed', 'cancelled']);
  if (outcome === 'cancelled') book(documents, { ...charge, status: 'cancelled', result: { resultCode: 'Cancelled' } });
  else if (outcome === 'failed') refuse(documents, charge, '3D Not Authenticated');
  else if (now.getTime() - charge.createdDate.getTime() > CHALLENGE_MS) refuse(documents, charge, 'The check has expired');
  else authorise(charge, resources);
}
