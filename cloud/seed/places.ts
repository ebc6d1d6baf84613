import { type Coordinates, type Shop, shopsPath, ShopStatus } from '#records';
import { geohashOf } from '#records/geo';
import { keywordsOfName } from '#records/shop-search';
import type { Documents } from '../firestore/documents';
import { GeoPoint } from '../functions/documents';
import { knownPlaces, placesFor } from '../runner/gazetteer';

const positionOf = (place: Coordinates) => ({ geopoint: new GeoPoint(place.latitude, place.longitude), geohash: geohashOf(place) });

/** For an address that the local maps know. */
export const positionAtAddress = (address: string) => positionOf(placesFor(address)[0]);

const innerCity = knownPlaces.slice(1, 9);

/** Puts the approved example shops on the map and into the search, as saving a shop's form does. One without an address gets one in town. */
export function seedPlaces(documents: Documents) {
  const shops = documents.list<Shop>({ collection: shopsPath }).filter(({ data }) => !data.position && data.status !== ShopStatus.pending);
  documents.batch(batch => {
    for (const [at, { id, data: shop }] of shops.entries()) {
      const place = placesFor(shop.address ?? '').at(0) ?? innerCity[at % innerCity.length];
      batch.update(`list/${id}`, {
        address: shop.address ?? place.address,
        position: positionOf(place),
        searchKeyword: keywordsOfName(shop.name ?? ''),
      } satisfies Shop);
    }
  });
}
