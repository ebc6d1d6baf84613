import { distanceBetween, geohashForLocation, geohashQueryBounds } from 'geofire-common';
import type { Coordinates } from '../position';

const GEOHASH_LENGTH = 9;

const pairOf = ({ latitude, longitude }: Coordinates): [number, number] => [latitude, longitude];

export const geohashOf = (point: Coordinates) => geohashForLocation(pairOf(point), GEOHASH_LENGTH);

/** As the crow flies. */
export const distanceKm = (from: Coordinates, to: Coordinates) => distanceBetween(pairOf(from), pairOf(to));

/** Drivers are offered deliveries to doors that are no farther from them. */
export const DRIVER_KM = 7;

const DELIVERY_KM = 7;

/** Whether drivers take food so far. Where the distance is not known, they do not. */
export const isWithinDelivery = (km: number | undefined) => (km ?? Infinity) < DELIVERY_KM;

/** Ranges of geohashes that cover the circle, and some land around it. */
export const geohashRanges = (centre: Coordinates, radiusKm: number) => geohashQueryBounds(pairOf(centre), radiusKm * 1000);

/** The maps service's answer about an address or a point. It has no list when the service could not look. */
export interface GeocodeAnswer {
  results?: { formatted_address?: string; geometry?: { location?: { lat: number; lng: number } } }[];
}

export interface TimeZoneAnswer {
  timeZoneId?: string;
}

/** A point as the maps service takes it: "-27.47,153.02". */
export const pointText = ({ latitude, longitude }: Coordinates) => `${latitude},${longitude}`;

/** A point as the maps service gives it. */
export interface LatLng {
  lat: number;
  lng: number;
}

export const latLngOf = ({ latitude, longitude }: Coordinates): LatLng => ({ lat: latitude, lng: longitude });
export const pointOf = ({ lat, lng }: LatLng): Coordinates => ({ latitude: lat, longitude: lng });

/** Each place is an address, or a point as `pointText` writes it. */
export type Trip = { origin: string; waypoints?: string; destination: string };

export interface Leg {
  /** `value` is seconds. */
  duration: { text: string; value: number };
  /** `value` is metres. */
  distance: { text: string; value: number };
  end_location: LatLng;
  end_address: string;
}

/** The way by car, with a leg to the waypoint and one from there. The list is empty when there is no way. */
export interface DirectionsAnswer {
  routes: { legs: Leg[]; path: LatLng[] }[];
}
