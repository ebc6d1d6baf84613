import type { Query } from '../query';
import { type Shop, shopsPath } from '../shop';

/** The database compares with no more values than this at once. */
const MOST_WORDS = 30;

export const searchWords = (text: string) => [...new Set(text.toLowerCase().split(/\s+/).filter(Boolean))].slice(0, MOST_WORDS);

/** The shops that have any word of the text among their keywords; nothing to ask for a text without words. */
export function shopsMatching(text: string, limit = 30): Query<Shop> | undefined {
  const words = searchWords(text);
  return words.length ? { collection: shopsPath, where: [['searchKeyword', 'array-contains-any', words]], limit } : undefined;
}
