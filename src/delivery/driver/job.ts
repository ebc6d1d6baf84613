import { type Coordinates, type DeliveryJob, type DriverAssignment, feeFor, toDate } from '#records';
import { type DirectionsAnswer, distanceKm, type Leg, pointText, type Trip } from '#records/geo';

/** A job with what only this device knows of it. */
export interface Job extends DeliveryJob {
  id: string;
  /** The way from the driver through the shop to the customer. */
  travel?: DirectionsAnswer;
}

export const legsOf = ({ travel }: Pick<Job, 'travel'>): [toShop?: Leg, toCustomer?: Leg] => {
  const [toShop, toCustomer] = travel?.routes.at(0)?.legs ?? [];
  return [toShop, toCustomer];
};

const placeOf = (point: Coordinates | undefined, address: string | null | undefined) => (point ? pointText(point) : address || '-');
export const shopPlace = (job: Job) => placeOf(job.shop_position?.geopoint, job.shop?.address);
export const customerPlace = (job: Job) => placeOf(job.customer_position?.geopoint, job.customer?.address);

/** With the food on board the first leg is empty, so that the second always ends at the customer's door. */
export const tripOf = (job: Job, from: Coordinates, hasFood: boolean): Trip => ({
  origin: pointText(from),
  waypoints: hasFood ? pointText(from) : shopPlace(job),
  destination: customerPlace(job),
});

/** The access rules turn away a fee for more than this. */
const mostKm = ({ shop_position: shop, customer_position: door }: Job) =>
  Math.min(shop && door ? 2 + 3 * distanceKm(shop.geopoint, door.geopoint) : Infinity, 30);

/** The way from the shop to the customer as it is shown, and what the driver earns for it. */
export function termsOf(job: Job): Pick<DriverAssignment, 'duration' | 'distance' | 'earning'> {
  const [, leg] = legsOf(job);
  return {
    duration: leg?.duration.text ?? '-',
    distance: leg?.distance.text ?? '-',
    earning: feeFor(leg?.distance.value ?? 0, mostKm(job)),
  };
}

/**
 * Of jobs that stand nearest first: the nearest, and each that has waited longer than all nearer ones. Those of a shop whose delivery the
 * driver has given up come only after all others: it may not cook, and would hide whatever is newer.
 */
export function jobsToOffer<T extends Pick<Job, 'createdDate' | 'shop' | 'takenBy'>>(nearestFirst: T[], driver: string): T[] {
  const ordered = ({ createdDate }: T) => toDate(createdDate ?? null)?.getTime() ?? Infinity;
  const givenUp = new Set(nearestFirst.filter(({ takenBy }) => takenBy?.[driver]).map(({ shop }) => shop?.shopkey));
  return [false, true].flatMap(isGivenUp => {
    const jobs = nearestFirst.filter(({ shop }) => givenUp.has(shop?.shopkey) === isGivenUp);
    return jobs.filter((job, at) => jobs.slice(0, at).every(nearer => ordered(job) < ordered(nearer)));
  });
}
