import { errorCode, keepWatching, within } from '#platform';
import { watchNearby } from '#platform/maps';
import { addDays, businessDay, type Coordinates, deliveriesPath, deliveryPath, DeliveryStatus, sumOf } from '#records';
import { completedBetween } from '#records/delivery-log';
import { type DirectionsAnswer, distanceKm } from '#records/geo';
import { rich, tellFailure } from '#ui';
import type { DriverPage } from '../driver.page';
import { type Job, jobsToOffer, termsOf, tripOf } from '../job';

const RADIUS_KM = 7;
/** After this much driving the search is made anew. */
const STALE_KM = 1;
const DECK = 15;
const RETRY_MS = 30_000;
const ACCEPT_PATIENCE_MS = 15_000;

/** Starts, moves or ends the search, as the driver's position and jobs require. */
export function keepSearching(page: DriverPage) {
  const { position, searchCentre } = page;
  if (!page.isSearching) {
    page.held.release('search');
    page.searchCentre = undefined;
    page.deliveryitem = [];
  } else if (position && page.acceptedList && (!searchCentre || distanceKm(searchCentre, position) > STALE_KM)) page.listendelivery();
}

/** A job gets its card once its directions have come, and only while the newest answer still holds it. */
export function listendelivery(page: DriverPage) {
  const centre = page.position;
  if (!centre) return;
  page.searchCentre = centre;
  const travels = new Map<string, DirectionsAnswer | undefined>();
  let offers: Job[] = [];

  const show = () => (page.deliveryitem = offers.map(job => ({ ...job, travel: travels.get(job.id) })).filter(({ travel }) => travel));
  const askForMissing = () => {
    for (const job of offers.filter(({ id }) => !travels.has(id))) void snapwork(job, centre);
  };
  async function snapwork(job: Job, from: Coordinates) {
    travels.set(job.id, undefined);
    try {
      travels.set(job.id, await page.maps.directions(tripOf(job, from, false)));
    } catch (error) {
      console.warn('A job is left out until its directions have come.', error);
      travels.delete(job.id);
    }
    if (offers.length) show();
  }

  page.held.open('search', () => {
    const retries = setInterval(askForMissing, RETRY_MS);
    const release = watchNearby(
      page.db,
      { collection: deliveriesPath, where: [['status', '==', DeliveryStatus.open]] },
      { field: 'customer_position', centre, radiusKm: RADIUS_KM },
      {
        next: found => {
          const jobs = found.map(({ id, data }): Job => ({ ...data, id }));
          offers = page.gv.user?.developer ? jobs : jobsToOffer(jobs).slice(0, DECK);
          askForMissing();
          show();
        },
      },
    );
    return () => {
      offers = [];
      clearInterval(retries);
      release();
    };
  });
}

/** Of all who accept a job, one gets it. Should the answer be lost, it shows among the accepted jobs all the same. */
export async function godrive(page: DriverPage, job: Job) {
  const { user } = page.gv;
  if (!user || page.accepting) return;
  if (page.db.offline) return tellFailure(page.messages, 'The order was not accepted.', { code: 'unavailable' });
  const delivery = { uid: user.uid, name: user.name ?? '', contact: user.contact ?? '', ...termsOf(job) };
  const missed = () => page.messages.toast(rich`You've missed the order.<br>Someone just acceptted the order.`, { duration: 3500 });

  page.accepting = job.id;
  page.ended.delete(job.id);
  try {
    const taking = page.db.transaction(async transaction => {
      const stored = await transaction.get(deliveryPath(job.id));
      if (stored?.status !== DeliveryStatus.open || stored.delivery) return stored?.delivery?.uid === user.uid;
      transaction.update(deliveryPath(job.id), { status: DeliveryStatus.accepted, delivery });
      return true;
    });
    if (!(await within(ACCEPT_PATIENCE_MS, taking))) missed();
    else if (page.item && page.item.id !== job.id) page.takeInHand({ ...job, status: DeliveryStatus.accepted, delivery });
  } catch (error) {
    // A job that another has taken cannot even be read.
    if (errorCode(error) === 'permission-denied') missed();
    else tellFailure(page.messages, 'The order was not accepted.', error);
  }
  page.accepting = undefined;
}

export function followEarnings(page: DriverPage) {
  const driver = page.gv.user?.uid;
  if (!driver) return;
  const today = businessDay(new Date(), 0).start;
  page.held.open('earnings', () =>
    keepWatching(page.db, completedBetween(today, addDays(today, 1), { driver }), {
      next: ({ docs }) => {
        page.todayearning = sumOf(docs, ({ data }) => data.delivery?.earning ?? 0);
        page.lastdata = docs.at(0)?.data;
      },
    }),
  );
}
