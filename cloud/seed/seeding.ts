import type { ImagePair } from '#records';
import type { Documents } from '../firestore/documents';
import type { LocalCloud } from '../server';
import { type Drawing, framed } from './pictures/shapes';

/** The restaurant that has a bit of everything. */
export const restaurant = { key: 'wattle', name: 'Wattle & Rye' };

/** A shop with nothing but what one order needs. */
export const testCafe = { key: 'cafe1', name: 'Test Cafe' };

/** What each subsystem's seed is handed. */
export class Seeding {
  readonly documents: Documents;

  constructor(
    readonly cloud: LocalCloud,
    readonly project: string,
  ) {
    this.documents = cloud.firestore.project(project);
  }

  /** Stores a drawing as a wide picture and a square thumbnail, marked as a shop's or a person's. */
  async picture(name: string, drawing: Drawing, marks: { shopkey: string } | { uid: string }): Promise<ImagePair> {
    const store = async (path: string, svg: string) => ({
      path,
      url: await this.cloud.files.put(this.project, path, svg, 'image/svg+xml', marks),
    });
    const [img, imgthumb] = await Promise.all([store(`${name}.svg`, framed(drawing, 2)), store(`${name}_thumb.svg`, framed(drawing, 1))]);
    return { img, imgthumb };
  }
}
