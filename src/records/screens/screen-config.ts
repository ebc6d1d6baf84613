import type { Shop } from '../shop';

export interface StoredImage {
  path: string;
  url: string;
}

export interface WaitBoard {
  images: StoredImage[];
  /** Both texts are empty when there is none. */
  icon: StoredImage;
}

export interface VoiceOption {
  descript: string;
  languageCode: string;
  name: string;
  ssmlGender: string;
  audioEncoding: string;
}

export interface VoiceSetting {
  option: VoiceOption;
  /** Spoken after the called number. */
  customerMessage: string;
}

export const ANIMATION_TYPES = ['Static', 'Slide', 'Fade Effect', 'Blur Effect'] as const;

/** A loop of pictures. It has no id of its own. */
export interface SignageList {
  /** Of the TV that plays it, or empty. */
  uuid: string;
  /** That TV's name when it was assigned. */
  name: string;
  animationType: (typeof ANIMATION_TYPES)[number];
  /** Milliseconds for each picture. */
  duration: number;
  images: StoredImage[];
}

export interface ScreenConfig {
  wait: WaitBoard;
  voice: VoiceSetting;
  digitalSignage: SignageList[];
}

/** The shop's `configure.screen`, which the TVs read. Any part may be missing. */
export interface StoredScreenConfig {
  wait?: Partial<WaitBoard> | null;
  voice?: Partial<VoiceSetting> | null;
  digitalSignage?: SignageList[] | null;
}

export const VOICES: VoiceOption[] = [
  { descript: 'A Type', languageCode: 'en-AU', name: 'en-AU-News-E', ssmlGender: 'FEMALE', audioEncoding: 'MP3' },
  { descript: 'B Type', languageCode: 'en-AU', name: 'en-AU-Neural2-C', ssmlGender: 'FEMALE', audioEncoding: 'MP3' },
];

export const NO_ICON: StoredImage = { path: '', url: '' };

export function screenConfigOf(shop: Shop | undefined): ScreenConfig {
  const { wait, voice, digitalSignage } = shop?.configure?.screen ?? {};
  return {
    wait: { ...wait, images: wait?.images ?? [], icon: wait?.icon ?? NO_ICON },
    voice: { ...voice, option: voice?.option ?? VOICES[0], customerMessage: voice?.customerMessage ?? '' },
    digitalSignage: (digitalSignage ?? []).map(list => ({ ...list, images: list.images ?? [] })),
  };
}

/** The banners that the waitlist has noted as two lists, in the order of their upload. */
export function bannerCopiesOf(shop: Shop | undefined): StoredImage[] {
  const { bannerurls, bannerpath } = shop?.waitconfig ?? {};
  return (bannerurls ?? []).map((url, at) => ({ path: bannerpath?.[at] ?? '', url }));
}

/** Older waitlists have only the copies. */
export function waitlistBannersOf(shop: Shop | undefined): StoredImage[] {
  const { images } = screenConfigOf(shop).wait;
  return images.length ? images : bannerCopiesOf(shop);
}

/** By a list of addresses. Pictures that it does not know come last. */
export function inOrderOf(images: readonly StoredImage[], urls: readonly string[]): StoredImage[] {
  const place = ({ url }: StoredImage) => (urls.includes(url) ? urls.indexOf(url) : urls.length);
  return images.toSorted((a, b) => place(a) - place(b));
}
