/** Something on the menu that is known by its name: a category, an option set or a choice. */
export interface Renamed {
  name?: string;
  /** Names that it had before. Orders, carts and settings may still have it under one of these. */
  formerly?: string[];
}

/** Some shops name a category after each day, and every order has a copy of it. */
const MOST_NAMES = 20;

export const formerNames = ({ formerly }: Renamed): string[] => (Array.isArray(formerly) ? formerly.slice(-MOST_NAMES) : []);

export const isOrWas = (named: Renamed, name: string | undefined) =>
  (named.name ?? '') === (name ?? '') || formerNames(named).includes(name ?? '');

/** What to store of one that was called otherwise `before`. */
export function renamedFrom(before: Renamed | undefined, name: string | undefined): Pick<Renamed, 'formerly'> {
  const names = before?.name ? [...new Set([...formerNames(before), before.name])].filter(old => old !== name) : [];
  return names.length ? { formerly: names.slice(-MOST_NAMES) } : {};
}
