export { Maps, type Place } from './maps';
export { type Circle, listNearby, type Nearby, positionAt, watchNearby } from './nearby';
export { hasVendorMap, type MapScene, type StreetMap, vendorMapIn } from './vendor-map';
