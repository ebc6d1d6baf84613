export { type PairingWords, pairTv } from './pairing';
export { contentTypeOf, extensionOf, ScreenSettings } from './screen-settings';
export { TvDisplays } from './tv-displays';
