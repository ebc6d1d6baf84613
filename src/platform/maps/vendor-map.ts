/// <reference types="google.maps" />
import type { Coordinates } from '#records';
import { latLngOf } from '#records/geo';
import type { Environment } from '../environment';
import { loadScript } from '../payments/load-script';

/** All that a map shows. */
export interface MapScene {
  centre: Coordinates;
  markers: { position: Coordinates; icon: string; title: string }[];
  route: Coordinates[];
}

export interface StreetMap {
  show(scene: MapScene): void;
}

const DARK: google.maps.MapTypeStyle[] = [
  { elementType: 'geometry', stylers: [{ color: '#212429' }] },
  { elementType: 'labels.icon', stylers: [{ visibility: 'off' }] },
  { elementType: 'labels.text.fill', stylers: [{ color: '#b4b7bd' }] },
  { elementType: 'labels.text.stroke', stylers: [{ color: '#212429' }] },
  { featureType: 'road', elementType: 'geometry', stylers: [{ color: '#3a3e45' }] },
  { featureType: 'water', elementType: 'geometry', stylers: [{ color: '#000000' }] },
];

/**
 * A missing or empty key counts as no vendor map, and so does the value 'local'.
 */
export const hasVendorMap = ({ googleMapsAPIKey }: Environment) => !!googleMapsAPIKey && googleMapsAPIKey !== 'local';

/** The maps vendor's own map. Fails when its script cannot be fetched. */
export async function vendorMapIn(element: HTMLElement, { mapScript, googleMapsAPIKey }: Environment): Promise<StreetMap> {
  // The `google` global comes from this script, so nothing that uses it may move above the await.
  // Encoding keeps a character such as "&" in the key from splitting the query.
  await loadScript(`${mapScript}?key=${encodeURIComponent(googleMapsAPIKey)}`);
  const map = new google.maps.Map(element, { zoom: 15, mapTypeId: 'roadmap', disableDefaultUI: true, styles: DARK });
  const line = new google.maps.Polyline({ map, strokeColor: '#ff7952', strokeWeight: 6 });
  const pins: google.maps.Marker[] = [];
  return {
    show({ centre, markers, route }) {
      map.setCenter(latLngOf(centre));
      line.setPath(route.map(latLngOf));
      // With five pins and three markers, `splice(3)` cuts the last two out of the array and
      // returns them, and `setMap(null)` takes them off the map. With no surplus it returns an
      // empty list.
      for (const pin of pins.splice(markers.length)) pin.setMap(null);
      // Pins belong to places in the list, not to particular markers: a pin that exists is moved
      // and relabelled, and a new one is made only where the index has none yet.
      markers.forEach(({ position, icon, title }, at) =>
        (pins[at] ??= new google.maps.Marker({ map })).setOptions({ position: latLngOf(position), icon, title }),
      );
    },
  };
}
