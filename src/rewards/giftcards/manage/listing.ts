/*
 * Sorts gift cards into classes, colours, an order, sums and search results for a list of them.
 * The functions share no state and call none of each other, so a caller may combine them freely.
 * Those that take a list leave it as it was and build a new array or object.
 */
import { type GiftCard, sumOf, toDate } from '#records';
import { stateOf } from '#records/giftcards';

export type ListedCard = GiftCard & { id: string };
export type CardClass = 'activated' | 'deactivated' | 'unissued';

/** The colour of a card, by all that was loaded onto it. */
export function styleIndex({ initAmount }: GiftCard): number | undefined {
  // A sum of exactly 100 gives 3 and 101 gives 2, while 300 gives 1. Nothing loaded, or text that
  // is no number, fails every comparison and gives undefined.
  const loaded = Number(initAmount);
  if (loaded >= 500) return 4;
  if (loaded >= 300) return 1;
  if (loaded > 100) return 2;
  return loaded > 0 ? 3 : undefined;
}

export function classOf(card: GiftCard, now: Date): CardClass {
  // Any state besides these two falls into 'deactivated'.
  const state = stateOf(card, now);
  if (state === 'active') return 'activated';
  return state === 'unissued' ? state : 'deactivated';
}

/** Activated cards by their activation, then the others by their making; the latest first. */
export function customSort(cards: ListedCard[]): ListedCard[] {
  // The times are worked out once per card before sorting. A card without a usable date gets 0 and
  // so ends up last among its kind.
  return cards
    .map(card => ({ card, time: toDate(card.isActivated ? card.activatedAt : card.createdAt)?.getTime() ?? 0 }))
    .sort((a, b) => Number(!!b.card.isActivated) - Number(!!a.card.isActivated) || b.time - a.time)
    .map(({ card }) => card);
}

/** Expired and deactivated cards count in the sums too. */
export function summaryOf(cards: ListedCard[]) {
  // Amounts are text, so a used-up card with "0" passes this test and only a missing or empty
  // amount drops out. A card of 100 with 40 left adds 60 to the usage.
  const loaded = cards.filter(({ amount }) => amount);
  const total = sumOf(loaded, card => Number(card.initAmount));
  const balance = sumOf(loaded, card => Number(card.amount));
  return { numOfGiftCard: cards.filter(card => card.isActivated && card.activatedAt).length, total, balance, totalUsage: total - balance };
}

export function cardsMatching(cards: ListedCard[], text: string): ListedCard[] {
  // Spaces are ignored in barcodes on both sides, so "1234 5678" finds "12345678". An empty search
  // matches every card, since any text includes the empty one.
  const bare = (number = '') => number.replace(/\s/g, '');
  const [digits, lowerCase] = [bare(text), text.toLowerCase()];
  return cards.filter(
    ({ barcodeNumber, amount, initAmount, name }) =>
      bare(barcodeNumber).includes(digits) || amount === text || initAmount === text || name?.toLowerCase().includes(lowerCase),
  );
}
