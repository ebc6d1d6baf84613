import { GeoPoint } from 'firebase/firestore';
import { type Condition, type Coordinates, type GeoPosition, type Query, readable } from '#records';
import { distanceKm, geohashOf, geohashRanges } from '#records/geo';
import type { Database } from '../database/database';
import { type Follower, keepWatchingAll } from '../database/keep-watching';
import type { Doc } from '../database/live';
import type { Release } from '../held';

/** A point in the form in which documents store it. */
export const positionAt = ({ latitude, longitude }: Coordinates): GeoPosition => ({
  geopoint: new GeoPoint(latitude, longitude),
  geohash: geohashOf({ latitude, longitude }),
});

type PositionField<T> = { [Name in keyof T]-?: NonNullable<T[Name]> extends GeoPosition ? Name : never }[keyof T] & string;

export interface Circle<T> {
  /** The field that holds a document's position. */
  field: PositionField<T>;
  centre: Coordinates;
  radiusKm: number;
}

export interface Nearby<T> extends Doc<T> {
  /** From the circle's centre, in km. */
  distance: number;
}

/** The documents of a query that lie in a circle, nearest first. Its index ends in the position's `geohash`. */
export async function listNearby<T>(db: Database, query: Query<T>, circle: Circle<NoInfer<T>>): Promise<Nearby<T>[]> {
  const answers = await Promise.all(rangeQueries(query, circle).map(range => db.list(range)));
  return inside(circle, answers.flat());
}

/** The same, live. The first news comes when every part of the circle has answered. */
export function watchNearby<T>(
  db: Database,
  query: Query<T>,
  circle: Circle<NoInfer<T>>,
  follower: Omit<Follower<[found: Nearby<T>[]]>, 'live'>,
): Release {
  return keepWatchingAll(db, rangeQueries(query, circle), {
    next: docs => follower.next(inside(circle, docs)),
    failed: error => follower.failed?.(error),
  });
}

function rangeQueries<T>(query: Query<T>, { field, centre, radiusKm }: Circle<T>): Query<T>[] {
  const geohash = (operator: '>=' | '<=', value: string) => [`${field}.geohash`, operator, value] as unknown as Condition<T>;
  return geohashRanges(centre, radiusKm).map(([first, last]) => ({
    ...query,
    where: [...(query.where ?? []), geohash('>=', first), geohash('<=', last)],
  }));
}

/** Ranges reach beyond the circle, and may overlap. */
function inside<T>({ field, centre, radiusKm }: Circle<T>, found: Doc<T>[]): Nearby<T>[] {
  const docs = new Map(found.map(doc => [doc.id, doc]));
  const measured = readable([...docs.values()], doc => {
    const point = (doc.data[field] as Partial<GeoPosition>).geopoint;
    return { ...doc, distance: point ? distanceKm(centre, point) : Infinity };
  });
  return measured.filter(({ distance }) => distance <= radiusKm).sort((a, b) => a.distance - b.distance);
}
