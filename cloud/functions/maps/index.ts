/*
 * Answers map requests by the path that follows `/maps`: address lookup, time zone, still picture
 * and directions. Where a case demands a sign-in or a driver, that check comes before the input is
 * read. Only the values named here are passed on, so a device cannot add parameters of its own.
 */
import type { Coordinates } from '#records';
import { invalid, notFound } from '../../errors';
import type { Input } from '../../input';
import { requireDriver, requireSignIn } from '../access';
import type { CloudFunction } from '../function';

/** Stands before the maps service, whose key no device may hold: `/maps` followed by the rest of the service's own path. */
export const maps: CloudFunction = {
  async get(input, context) {
    switch (context.path) {
      case '/api/geocode/json':
        return input.has('latlng') ? context.maps.addressAt(pointIn(input, 'latlng')) : context.maps.find(input.text('address', 500));
      case '/api/timezone/json':
        requireSignIn(context);
        return context.maps.timeZoneAt(pointIn(input, 'location'), context.now);
      case '/api/staticmap':
        requireSignIn(context);
        return { image: await context.maps.pictureOf(pointIn(input, 'center')) };
      case '/api/directions/json':
        await requireDriver(context);
        return context.maps.directions({
          origin: input.text('origin', 500),
          waypoints: input.optionalText('waypoints', 500),
          destination: input.text('destination', 500),
        });
      default:
        throw notFound('The maps service is not asked for that.');
    }
  },
};

function pointIn(input: Input, name: string): Coordinates {
  const [latitude, longitude] = input.text(name, 100).split(',').map(parseFloat);
  // A missing or unreadable number is NaN, which fails both comparisons and so ends in the error
  // below: "-27.47,153.02" passes, "91,0" and "12" do not.
  if (Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180) return { latitude, longitude };
  throw invalid(`"${name}" must be a latitude and a longitude.`);
}
