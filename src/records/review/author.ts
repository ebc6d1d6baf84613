const LONGEST = 10;

/** An author as everybody may read them: "Amelia Wright" is "Am********". Masked again it stays the same. */
export function maskedName(name: string | null | undefined): string {
  // By characters, not by code units: half an emoji is no text.
  const characters = Array.from(name ?? '').slice(0, LONGEST);
  return characters.length > 2 ? characters.map((character, at) => (at < 2 ? character : '*')).join('') : '*****';
}
