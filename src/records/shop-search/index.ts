import type { Query } from '../query';
import { type Shop, shopsPath, ShopStatus } from '../shop';

/** Older shops have any of them. Without a status a shop waits for approval too. */
const APPROVED = [1, 2, 3, 4, 5, 6] as ShopStatus[];
/** For jobs: anybody can have any number of the others. */
export const approvedShops: Query<Shop> = { collection: shopsPath, where: [['status', 'in', APPROVED]] };
/** The database makes at most thirty comparisons at once, and each word comes with each status of an approved shop. */
const MOST_WORDS = 5;
const SHORTEST_PREFIX = 3;
const PUNCTUATION = /[{}[\]/?.,;:|)*~!^\-+<>@#$%&\\=('‘’`"]/g;

/** As the keywords of names are stored. */
export const plain = (text: string) => text.replace(PUNCTUATION, '').toLowerCase();

function prefixesOf(text: string): string[] {
  const letters = Array.from(plain(text).replace(/[ _]/g, ''));
  return letters.map((_, at) => letters.slice(0, at + 1).join(''));
}

/** What finds a shop by its name: each word and its beginnings, then the beginnings of the whole name. */
export function keywordsOfName(name: string): string[] {
  const candidates = [...name.split(' ').flatMap(word => [plain(word), ...prefixesOf(word)]), ...prefixesOf(name)];
  return [...new Set(candidates)].filter(keyword => keyword.length >= SHORTEST_PREFIX);
}

/** An owner's own keywords keep their punctuation, and those of older names a phone's apostrophe. */
const spellingsOf = (word: string) => [plain(word), word, word.replaceAll("'", '’')].filter(Boolean);

/** Of a long text the longest words, which say most, each in all its spellings. */
function searchWords(text: string) {
  const words = text.toLowerCase().split(/\s+/);
  const longestFirst = words.sort((one, other) => other.length - one.length);
  return [...new Set(longestFirst.flatMap(spellingsOf))].slice(0, MOST_WORDS);
}

/** The shops that have any word of the text among their keywords; nothing to ask for a text without words. */
export function shopsMatching(text: string, limit = 30): Query<Shop> | undefined {
  const words = searchWords(text);
  return words.length ? { collection: shopsPath, where: [['searchKeyword', 'array-contains-any', words]], limit } : undefined;
}

/**
 * A search for what customers see: approved shops, and those that the platform lets them vote for. All others are not read, as there can
 * be any number of them.
 */
export function forCustomers(query: Query<Shop>): Query<Shop>[] {
  return [
    { ...query, where: [['status', 'in', APPROVED], ...(query.where ?? [])] },
    { ...query, where: [['status', '==', ShopStatus.pending], ['orderVote', '==', true], ...(query.where ?? [])] },
  ];
}

/** What customers find by a text: a search for each word. None has a limit, as the cloud would then stop after a few large shops. */
export const searchesOfCustomers = (text: string) =>
  searchWords(text).flatMap(word => forCustomers({ collection: shopsPath, where: [['searchKeyword', 'array-contains', word]] }));
