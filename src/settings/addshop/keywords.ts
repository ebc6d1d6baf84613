import { slugOf } from '#records';
import { keywordsOfName, plain } from '#records/shop-search';

export const MOST_KEYWORDS = 10;

/** The stored keywords that somebody has typed. */
export function ownKeywords(name: string, stored: readonly string[]): string[] {
  const derived = new Set(keywordsOfName(name.trim()));
  return stored.filter(keyword => !derived.has(plain(keyword)));
}

/** The keyword that a typed text adds, or why it adds none. */
export function judgeKeyword(typed: string, keywords: readonly string[]): { keyword: string } | { complaint: string } {
  const keyword = slugOf(typed.replaceAll(',', ''));
  if (keywords.length >= MOST_KEYWORDS) return { complaint: 'All keywords have been entered.' };
  if (keyword.length < 2) return { complaint: 'The keyword should be two characters at least.' };
  return keywords.includes(keyword) ? { complaint: 'This keyword is already entered.' } : { keyword };
}
