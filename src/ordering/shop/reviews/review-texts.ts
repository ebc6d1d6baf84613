const LONG = 200;
const LONGEST_NAME = 10;

// By characters, not by code units: half an emoji is no text.
const charactersOf = (text: string | null | undefined) => Array.from(text ?? '');

/** The beginning of a long text; undefined when it is short enough to be shown whole. */
export function cutText(text: string): string | undefined {
  const characters = charactersOf(text);
  return characters.length > LONG ? `${characters.slice(0, LONG).join('')} ... ` : undefined;
}

export function maskedName(username: string | null | undefined): string {
  const characters = charactersOf(username).slice(0, LONGEST_NAME);
  return characters.length > 2 ? characters.map((character, at) => (at < 2 ? character : '*')).join('') : '*****';
}

/** The icons of an average: its whole stars and perhaps a half, or five empty ones when there is none. */
export function starsOfAverage(average: number): string[] {
  if (!average) return starsOfRating(0);
  return [...Array<string>(Math.min(Math.floor(average), 5)).fill('star'), ...(average % 1 >= 0.5 ? ['star-half'] : [])];
}

export const starsOfRating = (rating: number): string[] => [1, 2, 3, 4, 5].map(star => (star <= rating ? 'star' : 'star-outline'));
