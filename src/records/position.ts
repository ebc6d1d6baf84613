/** Degrees. The database client's geo points fit. */
export interface Coordinates {
  latitude: number;
  longitude: number;
}

/** A point on the earth, stored so that a search by radius finds it. */
export interface GeoPosition {
  /** Nine characters. */
  geohash: string;
  geopoint: Coordinates;
}
