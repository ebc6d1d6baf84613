const LONG = 200;

/** The beginning of a long text; undefined when it is short enough to be shown whole. */
export function cutText(text: string): string | undefined {
  // Not by code units: half an emoji is no text.
  const characters = Array.from(text);
  return characters.length > LONG ? `${characters.slice(0, LONG).join('')} ... ` : undefined;
}

/** The icons of an average: its whole stars and perhaps a half, or five empty ones when there is none. */
export function starsOfAverage(average: number): string[] {
  if (!average) return starsOfRating(0);
  return [...Array<string>(Math.min(Math.floor(average), 5)).fill('star'), ...(average % 1 >= 0.5 ? ['star-half'] : [])];
}

export const starsOfRating = (rating: number): string[] => [1, 2, 3, 4, 5].map(star => (star <= rating ? 'star' : 'star-outline'));
