import { inject } from '@angular/core';
import { Database, errorCode, within } from '#platform';
import { Maps, watchNearby } from '#platform/maps';
import { type Coordinates, deliveriesPath, deliveryPath, DeliveryStatus } from '#records';
import { type DirectionsAnswer, distanceKm, DRIVER_KM } from '#records/geo';
import { rich, tellFailure } from '#ui';
import type { Drive } from '../drive/drive';
import type { Driver } from '../driver';
import { type Job, jobsToOffer, termsOf, tripOf } from '../job';

/** After this much driving the search is made anew. */
const STALE_KM = 1;
/** Customers can order within `DRIVER_KM` of the driver's stored position, which is rounded, and the search lags behind him. */
const SEARCH_KM = DRIVER_KM + STALE_KM + 1;
const DECK = 15;
const RETRY_MS = 30_000;
const ACCEPT_PATIENCE_MS = 15_000;

/** The open jobs on offer around the driver, of which he accepts one. */
export class JobSearch {
  private readonly db = inject(Database);
  private readonly maps = inject(Maps);

  deliveryitem: Job[] = [];
  /** The point around which they were looked for. */
  searchCentre?: Coordinates;
  /** The id of the job that is being accepted. */
  accepting?: string;

  constructor(
    private readonly driver: Driver,
    private readonly drive: Drive,
  ) {}

  /** Developers go on looking while they drive. */
  get isSearching() {
    return !this.drive.isDriving || !!this.driver.gv.user?.developer;
  }

  /** Starts, moves or ends the search, as the driver's position and jobs require. */
  keepSearching() {
    const { searchCentre } = this;
    const { position } = this.driver;
    if (!this.isSearching) this.stop();
    else if (position && this.driver.acceptedList && (!searchCentre || distanceKm(searchCentre, position) > STALE_KM))
      this.listendelivery();
  }

  stop() {
    this.driver.held.release('search');
    this.searchCentre = undefined;
    this.deliveryitem = [];
  }

  /** A job gets its card once its directions have come, and only while the newest answer still holds it. */
  listendelivery() {
    const centre = this.driver.position;
    if (!centre) return;
    this.searchCentre = centre;
    const travels = new Map<string, DirectionsAnswer | undefined>();
    let offers: Job[] = [];

    const show = () => (this.deliveryitem = offers.map(job => ({ ...job, travel: travels.get(job.id) })).filter(({ travel }) => travel));
    const askForMissing = () => {
      for (const job of offers.filter(({ id }) => !travels.has(id))) void snapwork(job);
    };
    const snapwork = async (job: Job) => {
      travels.set(job.id, undefined);
      try {
        travels.set(job.id, await this.maps.directions(tripOf(job, centre, false)));
      } catch (error) {
        console.warn('A job is left out until its directions have come.', error);
        travels.delete(job.id);
      }
      if (offers.length) show();
    };

    this.driver.held.open('search', () => {
      const retries = setInterval(askForMissing, RETRY_MS);
      const release = watchNearby(
        this.db,
        { collection: deliveriesPath, where: [['status', '==', DeliveryStatus.open]] },
        { field: 'customer_position', centre, radiusKm: SEARCH_KM },
        {
          next: found => {
            const { user } = this.driver.gv;
            const jobs = found.filter(({ data }) => !user || data.customer?.uid !== user.uid).map(({ id, data }): Job => ({ ...data, id }));
            offers = user?.developer ? jobs : jobsToOffer(jobs, user?.uid ?? '').slice(0, DECK);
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
  async godrive(job: Job) {
    const { gv, messages } = this.driver;
    const { user } = gv;
    if (!user || this.accepting) return;
    if (this.db.offline) return tellFailure(messages, 'The order was not accepted.', { code: 'unavailable' });
    const delivery = { uid: user.uid, name: user.name ?? '', contact: user.contact ?? '', ...termsOf(job) };
    const missed = () => messages.toast(rich`You've missed the order.<br>Someone just acceptted the order.`, { duration: 3500 });

    this.accepting = job.id;
    this.driver.ended.delete(job.id);
    try {
      const taking = this.db.transaction(async transaction => {
        const stored = await transaction.get(deliveryPath(job.id));
        if (stored?.status !== DeliveryStatus.open || stored.delivery) return stored?.delivery?.uid === user.uid;
        transaction.update(deliveryPath(job.id), { status: DeliveryStatus.accepted, delivery });
        return true;
      });
      if (!(await within(ACCEPT_PATIENCE_MS, taking))) missed();
      else if (this.drive.item && this.drive.item.id !== job.id)
        this.drive.takeInHand({ ...job, status: DeliveryStatus.accepted, delivery });
    } catch (error) {
      // A job that another has taken cannot even be read.
      if (errorCode(error) === 'permission-denied') missed();
      else tellFailure(messages, 'The order was not accepted.', error);
    }
    this.accepting = undefined;
  }
}
