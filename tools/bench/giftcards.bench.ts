/*
 * Measures how long a till takes to draw a list of 5000 gift cards and to search it by card
 * number. Each wait ends when the first card face on the page shows an expected number, so the
 * figures rest on how the cards are numbered and dated.
 */
import { groupedNumber } from '#records/giftcards';
import { tap } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, report } from './figure';

const CARDS = 5000;
const CARDS_IN_A_COMMIT = 500;
/** The page waits this long for the next key. */
const TYPING_PAUSE_MS = 400;

/**
 * Card 4321 gets 7 followed by 000000000004321, sixteen digits in all. With numbers below 5000,
 * "4321" occurs in that card alone and "7000" in every one.
 */
const numberOf = (at: number) => groupedNumber(`7${String(at).padStart(15, '0')}`);

const bench: Bench = async browser => {
  const world = await World.start(browser);
  // Ten commits of 500. The number of cards must be a multiple of that, or the last commit would
  // write too many.
  for (let first = 0; first < CARDS; first += CARDS_IN_A_COMMIT)
    world.documents.batch(batch => {
      for (let at = first; at < first + CARDS_IN_A_COMMIT; at++) {
        // Each card is an hour older than the one before, which makes card 0 the newest and the
        // one expected on top.
        const day = new Date(Date.now() - at * 3_600_000);
        const card = { barcodeNumber: numberOf(at), cvv: '123', shopkeys: ['till-table'], shopnames: ['Table'], name: `Guest ${at}` };
        const balance = { isActivated: true, createdAt: day, activatedAt: day, amount: '37.50', initAmount: '100' };
        batch.set(`giftcard/bench-${at}`, { ...card, ...balance });
      }
    });
  // In the shell, because only a till's client keeps what it reads on disk.
  const page = await world.open('/home', { as: 'till', screen: 'tablet', shell: 'android', stored: { savedcont: 'business' } });
  const timeUntil = async (text: string, action: () => Promise<unknown>) => {
    const start = performance.now();
    await action();
    await page.waitForFunction(text => document.querySelector('app-card-face')?.textContent?.includes(text), text);
    return performance.now() - start;
  };

  await tap(page, /Loyalty Program/);
  await page.waitForTimeout(2000);
  report(`List of ${CARDS} gift cards, from the tap until drawn`, await timeUntil(numberOf(0), () => tap(page, /Gift Card/)), 'ms', 1000);
  await tap(page, 'Search');
  // The order matters: the first search puts card 4321 on top, so the second has to bring card 0
  // back. The other way round, card 0 would already stand there and the wait would end at once.
  for (const [found, text, first] of [
    ['one', '4321', 4321],
    ['all', '7000', 0],
  ] as const) {
    const took = await timeUntil(numberOf(first), () => page.getByRole('searchbox').fill(text));
    report(`Search that finds ${found}, after the pause in typing`, took - TYPING_PAUSE_MS, 'ms', 100);
  }
  await world.close();
};
export default bench;
