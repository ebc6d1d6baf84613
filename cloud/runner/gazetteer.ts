import type { Coordinates } from '#records';
import { type DirectionsAnswer, distanceKm, type GeocodeAnswer, latLngOf, type Leg, type Trip } from '#records/geo';
import type { MapsService } from '../functions/outside';

interface KnownPlace extends Coordinates {
  address: string;
  suburb: string;
  state: string;
  timeZoneId: string;
}

const ZONES = { QLD: 'Brisbane', NSW: 'Sydney', ACT: 'Sydney', VIC: 'Melbourne', SA: 'Adelaide', WA: 'Perth', TAS: 'Hobart', NT: 'Darwin' };

const place = (street: string, suburb: string, state: keyof typeof ZONES, postcode: string, latitude: number, longitude: number) => ({
  address: `${street}, ${suburb} ${state} ${postcode}, Australia`,
  suburb,
  state,
  timeZoneId: `Australia/${ZONES[state]}`,
  latitude,
  longitude,
});

export const knownPlaces: KnownPlace[] = [
  place('1 Test Street', 'Brisbane', 'QLD', '4000', -27.47, 153.02),
  place('120 Edward Street', 'Brisbane City', 'QLD', '4000', -27.4703, 153.0288),
  place('2 Wharf Street', 'Brisbane', 'QLD', '4000', -27.4652, 153.0304),
  place('48 Boundary Street', 'West End', 'QLD', '4101', -27.4773, 153.012),
  place('90 Grey Street', 'South Brisbane', 'QLD', '4101', -27.4752, 153.0183),
  place('15 James Street', 'Fortitude Valley', 'QLD', '4006', -27.457, 153.039),
  place('7 Arthur Street', 'New Farm', 'QLD', '4005', -27.4634, 153.0424),
  place('5 Wharf Lane', 'Teneriffe', 'QLD', '4005', -27.456, 153.0485),
  place('9 Sherwood Road', 'Toowong', 'QLD', '4066', -27.4855, 152.9925),
  place('342 McCullough Street', 'Sunnybank', 'QLD', '4109', -27.5712, 153.0606),
  place('8 Cavill Avenue', 'Surfers Paradise', 'QLD', '4217', -28.0017, 153.4296),
  place('71 Esplanade', 'Cairns', 'QLD', '4870', -16.9199, 145.777),
  place('483 George Street', 'Sydney', 'NSW', '2000', -33.8732, 151.2061),
  place('180 London Circuit', 'Canberra', 'ACT', '2601', -35.2812, 149.1311),
  place('200 Collins Street', 'Melbourne', 'VIC', '3000', -37.815, 144.9678),
  place('44 Gouger Street', 'Adelaide', 'SA', '5000', -34.93, 138.598),
  place('700 Hay Street', 'Perth', 'WA', '6000', -31.9538, 115.8586),
  place('21 Salamanca Place', 'Hobart', 'TAS', '7000', -42.8866, 147.3316),
  place('19 Smith Street', 'Darwin', 'NT', '0800', -12.464, 130.8435),
];

const SHORT_FORMS = new Map(Object.entries({ rd: 'road', ln: 'lane', cct: 'circuit' }));

/** Beyond this, a point has no address. */
const NEAR_KM = 50;

const wordsOf = (text: string) => (text.toLowerCase().match(/[a-z\d]+/g) ?? []).map(word => SHORT_FORMS.get(word) ?? word);

/**
 * The addresses that begin all the typed words. Any other street stands at the point of its suburb, or at the first one of its state: a shop can
 * open anywhere, and has its own clock.
 */
export function placesFor(text: string): KnownPlace[] {
  const typed = wordsOf(text);
  if (!typed.length) return [];
  const matches = knownPlaces.filter(({ address }) => typed.every(word => wordsOf(address).some(known => known.startsWith(word))));
  if (matches.length) return matches;

  const names = (words: string) => ` ${typed.join(' ')} `.includes(` ${words.toLowerCase()} `);
  const [inSuburb] = knownPlaces.filter(({ suburb }) => names(suburb)).sort((a, b) => b.suburb.length - a.suburb.length);
  const nearest = inSuburb ?? knownPlaces.find(({ state }) => names(state));
  return nearest ? [{ ...nearest, address: text.trim() }] : [];
}

const nearestTo = (point: Coordinates) => knownPlaces.reduce((a, b) => (distanceKm(point, b) < distanceKm(point, a) ? b : a));

const answerWith = (places: KnownPlace[]): GeocodeAnswer => ({
  results: places.map(({ address, latitude, longitude }) => ({
    formatted_address: address,
    geometry: { location: { lat: latitude, lng: longitude } },
  })),
});

/** Made-up streets, turned by the point so that two places do not look alike. */
function drawing({ latitude, longitude }: Coordinates) {
  const streets = [-260, -110, 40, 190, 340].map(at => `M${at + 300} -300v900M-300 ${at + 150}h1200`).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="300" viewBox="0 0 600 300">
<path fill="#e9e9e6" d="M0 0h600v300H0z"/>
<g transform="rotate(${Math.round((latitude + longitude) * 1000) % 90} 300 150)">
<path fill="#cfe5c8" d="M340 40h150v150H340z"/><path stroke="#fff" stroke-width="18" d="${streets}"/>
</g>
<path fill="#cf2a1a" d="M300 150c-6-16-17-24-17-37a17 17 0 0 1 34 0c0 13-11 21-17 37z"/><circle cx="300" cy="113" r="6" fill="#fff"/>
<text x="590" y="290" text-anchor="end" font-family="sans-serif" font-size="14" fill="#5a5d63">Example map · ${latitude}, ${longitude}</text>
</svg>`;
}

/** How much longer the streets are than the straight line. */
const DETOUR = 1.7;

function placeOf(text: string): Coordinates | undefined {
  const [latitude, longitude] = text.split(',').map(Number);
  return Number.isFinite(latitude + longitude) ? { latitude, longitude } : placesFor(text).at(0);
}

/** A minute to get going, then town traffic. */
function legBetween(from: Coordinates, to: Coordinates): Leg {
  const metres = Math.round(distanceKm(from, to) * DETOUR * 100) * 10;
  const seconds = metres && Math.round(60 + metres * 0.14);
  const minutes = Math.max(Math.round(seconds / 60), 1);
  return {
    duration: { text: minutes === 1 ? '1 min' : `${minutes} mins`, value: seconds },
    distance: { text: metres < 1000 ? `${metres} m` : `${(metres / 1000).toFixed(1)} km`, value: metres },
    end_location: latLngOf(to),
    end_address: nearestTo(to).address,
  };
}

/** No road leads to an unknown address, or to a point far from every known one. Each leg turns one corner. */
function directions({ origin, waypoints, destination }: Trip): DirectionsAnswer {
  const stops = [origin, ...(waypoints ? [waypoints] : []), destination].map(placeOf);
  if (!stops.every((stop): stop is Coordinates => !!stop && distanceKm(stop, nearestTo(stop)) <= NEAR_KM)) return { routes: [] };
  const ends = stops.slice(1);
  const path = [stops[0], ...ends.flatMap((end, at) => [{ latitude: stops[at].latitude, longitude: end.longitude }, end])];
  return { routes: [{ legs: ends.map((end, at) => legBetween(stops[at], end)), path: path.map(latLngOf) }] };
}

/** Stands in for the maps service. */
export const gazetteer: MapsService = {
  find: async text => answerWith(placesFor(text)),
  addressAt: async point => answerWith([nearestTo(point)].filter(nearest => distanceKm(point, nearest) <= NEAR_KM)),
  timeZoneAt: async point => ({ timeZoneId: nearestTo(point).timeZoneId }),
  directions: async trip => directions(trip),
  pictureOf: async point => `data:image/svg+xml;base64,${Buffer.from(drawing(point)).toString('base64')}`,
};
