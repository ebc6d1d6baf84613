import type { Shop } from '#records';
import { deviceOn, type Prepared, pretendedPictures, projectWith, shop, type TestProject, user } from '#testing';

export const cafeWith = (fields: Shop = {}, documents: Prepared = {}) =>
  projectWith({
    'list/cafe1': shop({ uid: 'ann', members: ['ann'], ...fields }),
    'user/ann': user({ shopkey: 'cafe1' }),
    ...documents,
  });

export const annOn = (project: TestProject) => deviceOn(project, { uid: 'ann', session: true, providers: [pretendedPictures()] });

export const storedCafe = async ({ db }: TestProject) => (await db.get<Shop>('list/cafe1'))!;
