/*
 * Measures how fast the roster of a shop with 60 members opens on a phone and moves on to the next
 * week. Shifts are stored before the page is opened, and the page starts at the home screen, so
 * that the way to the roster is part of the first figure. Both figures end when a full week of
 * shifts is in the grid. The size of the roster's script is reported last.
 */
import { HOUR_MS } from '#records';
import { travel } from '../../journeys/addresses/travel';
import { button, scriptsFetched } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, report } from './figure';
import { scriptAddedBy } from './scripts';

const MEMBERS = 60;

const bench: Bench = async browser => {
  const world = await World.start(browser);
  const uids = Array.from({ length: MEMBERS }, (_, at) => `worker${at}`);
  world.documents.batch(batch => {
    batch.update('list/wattle', { members: ['owner', ...uids] });
    for (const uid of uids) {
      batch.set(`user/${uid}`, { name: uid, shoplist: [{ shopkey: 'wattle', role: 'staff' }] });
      // 21 days, from 7 back to 13 ahead, cover this week and the next on whatever weekday the
      // bench runs: a week begins at most 6 days ago, and the one after ends at most 13 days
      // ahead.
      for (let days = -7; days < 14; days++) {
        const start = new Date(Date.now() + days * 24 * HOUR_MS);
        const worked = { attendedDate: start, finishedDate: new Date(+start + 8 * HOUR_MS) };
        batch.set(`list/wattle/Roster/${uid}_${days}`, { uid, rosterStart: start, rosterArr: [{ time: 'AM 9:00 ~ PM 5:00' }], ...worked });
      }
    }
  });
  const page = await world.open('/home', { as: 'owner', stored: { savedcont: 'business' } });
  await page.getByText('Roster', { exact: true }).waitFor();
  await scriptsFetched(page);

  const timed = async (name: string, action: () => Promise<unknown>) => {
    const began = performance.now();
    await action();
    // One shift a day for each member makes 7 × 60 = 420. Both weeks have that many, so the count
    // cannot tell them apart; a grid marked `awaited` is therefore left out.
    await page.waitForFunction(`document.querySelectorAll('app-roster-grid:not(.awaited) .shift').length === ${7 * MEMBERS}`);
    report(name, performance.now() - began, 'ms', 500);
  };
  await timed(`A week of ${MEMBERS} members opens on a phone`, () => travel(page, '/roster'));
  await timed('The week after', () => button(page, 'Next week').click());
  report('Script of the roster', scriptAddedBy('app-roster', ['app-root', 'app-home', 'ion-segment-button']), 'kB', 40);
  await world.close();
};
export default bench;
