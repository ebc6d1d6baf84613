import type { ShoplistEntry } from '#records';

const initialOf = (name: string | undefined) => (name ?? '').trimStart().charAt(0).toLowerCase();

/** The first letters of the names, once each. */
export const initialsOf = (list: ShoplistEntry[]) => [...new Set(list.map(entry => initialOf(entry.shopname)))].filter(Boolean);

/** "The Coffee Club" stands under c, and under t as well. */
export const standsUnder = (name: string | undefined, letter: string) =>
  initialOf(letter === 't' ? name : name?.replace(/^the /i, '')) === letter;

/** The stored entries, with all that they hold now, in the order of those shown. Entries added meanwhile come last. */
export function inOrderOf(shown: ShoplistEntry[], stored: ShoplistEntry[]): ShoplistEntry[] {
  const placeOf = ({ shopkey, role }: ShoplistEntry) => {
    const ofShop = shown.filter(entry => entry.shopkey === shopkey);
    const same = ofShop.find(entry => entry.role === role) ?? ofShop.at(0);
    return same ? shown.indexOf(same) : shown.length;
  };
  return stored.toSorted((a, b) => placeOf(a) - placeOf(b)).map((entry, index) => ({ ...entry, index }));
}
