import type { Query } from '../query';
import { type Shop, shopsPath } from '../shop';

/** The database compares with no more values than this at once. */
const MOST_WORDS = 30;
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

const searchWords = (text: string) => [...new Set(text.toLowerCase().split(/\s+/).filter(Boolean))].slice(0, MOST_WORDS);

/** The shops that have any word of the text among their keywords; nothing to ask for a text without words. */
export function shopsMatching(text: string, limit = 30): Query<Shop> | undefined {
  const words = searchWords(text);
  return words.length ? { collection: shopsPath, where: [['searchKeyword', 'array-contains-any', words]], limit } : undefined;
}
