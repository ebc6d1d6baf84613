import { isEqual } from '#records';
import type { SignageList, TvDisplay } from '#records/screens';

export const SHORTEST_DURATION_MS = 1000;

export const newList = (): SignageList => ({ uuid: '', name: '', animationType: 'Static', duration: 5000, images: [] });

/**
 * Where the list that was seen at `seenAt` stands now, if anywhere. Lists have no id, and another device may have moved or changed it:
 * it is the one that is still the same, else the one with one of its pictures, else the one with its TV.
 */
export function placeOf(seen: SignageList, seenAt: number, lists: readonly SignageList[]): number | undefined {
  if (isEqual(lists[seenAt], seen)) return seenAt;
  const signs = [
    (list: SignageList) => isEqual(list, seen),
    (list: SignageList) => list.images.some(({ url }) => seen.images.some(image => image.url === url)),
    (list: SignageList) => !!seen.uuid && !seen.images.length && list.uuid === seen.uuid,
  ];
  return signs.map(sign => lists.findIndex(sign)).find(at => at >= 0);
}

/** A TV plays one list. */
export const withTv = (lists: readonly SignageList[], at: number, { uuid, name = '' }: TvDisplay): SignageList[] =>
  lists.map((list, place) => (place === at ? { ...list, uuid, name } : list.uuid === uuid ? { ...list, uuid: '', name: '' } : list));
