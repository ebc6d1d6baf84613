import { slugOf } from '#records';

export const MOST_KEYWORDS = 10;
const SHORTEST_PREFIX = 3;
const PUNCTUATION = /[{}[\]/?.,;:|)*~!^\-+<>@#$%&\\=('`"]/g;

const plain = (text: string) => text.replace(PUNCTUATION, '').toLowerCase();

function prefixesOf(text: string): string[] {
  const letters = Array.from(plain(text).replace(/[ _]/g, ''));
  return letters.map((_, at) => letters.slice(0, at + 1).join(''));
}

/** What finds a shop by its name: each word and its beginnings, then the beginnings of the whole name. */
export function keywordsOfName(name: string): string[] {
  const candidates = [...name.split(' ').flatMap(word => [plain(word), ...prefixesOf(word)]), ...prefixesOf(name)];
  return [...new Set(candidates)].filter(keyword => keyword.length >= SHORTEST_PREFIX);
}

/** The stored keywords that somebody has typed. */
export function ownKeywords(name: string, stored: readonly string[]): string[] {
  const derived = new Set(keywordsOfName(name.trim()));
  return stored.filter(keyword => !derived.has(keyword));
}

/** The keyword that a typed text adds, or why it adds none. */
export function judgeKeyword(typed: string, keywords: readonly string[]): { keyword: string } | { complaint: string } {
  const keyword = slugOf(typed);
  if (keywords.length >= MOST_KEYWORDS) return { complaint: 'All keywords have been entered.' };
  if (keyword.length < 2) return { complaint: 'The keyword should be two characters at least.' };
  return keywords.includes(keyword) ? { complaint: 'This keyword is already entered.' } : { keyword };
}
