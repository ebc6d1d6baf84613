import type { AgeRange, WaitPreference } from '#records';

const MOST_PREFERENCES = 10;
export const SHORTEST_PREFERENCE = 3;

interface AgeBands {
  infantsAgeRange: AgeRange | null;
  childrenAgeRange: AgeRange | null;
}

/** Why a name cannot be added, if it cannot. */
export function refusalOf(name: string, preferences: readonly WaitPreference[]): string | undefined {
  if (name.length < SHORTEST_PREFERENCE) return 'Too short preference name';
  if (preferences.length >= MOST_PREFERENCES) return `Maximum preferences are ${MOST_PREFERENCES}`;
  return preferences.some(known => known.name === name) ? `${name} exists in the list` : undefined;
}

export const namesOn = (preferences: readonly WaitPreference[]) => preferences.filter(({ on }) => on).map(({ name }) => name);

/** Children begin where infants end. */
export function withInfantsUpTo(end: number, { childrenAgeRange }: AgeBands): AgeBands {
  const start = end + 1;
  return { infantsAgeRange: { start: 0, end }, childrenAgeRange: { start, end: Math.max(childrenAgeRange?.end ?? 12, start + 1) } };
}

/** The wheels turn each by itself, so the end may have been left at or below the start. */
export const withChildren = (start: number, end: number): AgeBands => ({
  infantsAgeRange: { start: 0, end: start - 1 },
  childrenAgeRange: { start, end: Math.max(end, start + 1) },
});

/** The options of a wheel. */
export const ages = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, at) => ({ text: String(first + at), value: first + at }));
