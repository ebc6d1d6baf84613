/** The only cards that the local cloud takes, each with any future expiry date and any security code. */
export const testCards = {
  authorised: { number: '4111111111111111', does: 'Is approved' },
  refused: { number: '4000000000000002', does: 'Is refused' },
  challenged: { number: '4000000000003220', does: 'Asks for the bank’s check' },
  pending: { number: '4000000000000259', does: 'Stays pending' },
  failing: { number: '4000000000000119', does: 'Fails at the bank' },
  cut: { number: '4000000000000341', does: 'Is charged, then the line drops' },
} as const;

export type TestCard = keyof typeof testCards;

export const testCardOf = (number: string) => (Object.keys(testCards) as TestCard[]).find(card => testCards[card].number === number);

/** Stands before a value that the local drop-in hands on without encrypting it. */
export const UNENCRYPTED = 'test_';

/** What the customer can do about the local bank's check. */
export type ChallengeOutcome = 'approved' | 'failed' | 'cancelled';
