import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `news/{id}`: a post of the platform. Older posts have neither `posttarget` nor `displayathome`. */
export interface NewsPost {
  title?: string;
  /** Shown above the title. */
  subtitle?: string;
  content?: string;
  /** The address of a video to embed. */
  ytlink?: string | null;
  /** `shopkey` is a free text that names any number of shops. */
  posttarget?: { personal?: boolean; business?: boolean; driver?: boolean; shopkey?: string | null };
  postdate?: Stamp;
  /** Pinned to the home screen. */
  displayathome?: boolean;
  /** The audience of an older post: 6 customers, 4 businesses, 8 drivers. */
  status?: number | null;
}

export const newsPath = collectionPath<NewsPost>('news');
