import { type OrderLine, shownOptions } from '../cart';

/** What a cook reads of a dish. */
const wordsOf = (line: OrderLine) =>
  JSON.stringify([
    ...[line.menukey, line.menuname, line.comment || null, !!line.printSeparateItem],
    ...shownOptions(line).map(({ title, name, nameArr, qtyArr }) => [title, name, nameArr, qtyArr]),
  ]);

export const isNewsToKitchen = (was: OrderLine, now: OrderLine) => wordsOf(was) !== wordsOf(now);

function unitsByWords(lines: readonly OrderLine[]) {
  const dishes = new Map<string, OrderLine>();
  for (const line of lines) {
    const words = wordsOf(line);
    dishes.set(words, { ...line, quantity: line.quantity + (dishes.get(words)?.quantity ?? 0) });
  }
  return dishes;
}

/** A change of an order's lines, as a kitchen has it on paper. */
export interface PrintedChange {
  before: readonly OrderLine[];
  after: readonly OrderLine[];
}

export const lineNamed = (lines: readonly OrderLine[], lineId: string | undefined) => lines.find(line => line.lineId === lineId);

/** The ids of the lines that a change has added, removed or made other dishes of. Cancelled lines are told with their cancellation. */
function changedIds({ before, after }: PrintedChange): string[] {
  const ids = new Set([...before, ...after].flatMap(({ lineId }) => lineId ?? []));
  return [...ids].filter(lineId => {
    const [was, told] = [before, after].map(lines => lineNamed(lines, lineId));
    return !was || !told || (!told.canceled && (was.quantity !== told.quantity || isNewsToKitchen(was, told)));
  });
}

/** What a printer is still to be told of an order. */
export interface Untold {
  /** The lines that it is about, as far as the printer has had them. */
  read: readonly OrderLine[];
  /** The ids of those lines; without them, all of the order. */
  about?: readonly string[];
  /** The order's first docket. */
  isNew?: boolean;
  /** Dishes that were cancelled are told too. Elsewhere the kitchen hears of those by other ways. */
  cancels?: boolean;
  /** The ids of lines that the printer has had before, and that are to be seen along with the news. */
  along?: readonly string[];
}

const linesNamed = (lines: readonly OrderLine[], ids: readonly string[]) => lines.filter(({ lineId }) => lineId && ids.includes(lineId));

export const untoldOf = (change: PrintedChange): Untold => {
  const about = changedIds(change);
  return { about, read: linesNamed(change.before, about) };
};

/** Before an order is placed, its lines have no ids. All of them are on its first docket. */
export const isAbout = ({ about }: Untold, { lineId }: OrderLine) => !about || !lineId || about.includes(lineId);

/** As one paper. Of what the first is about, the printer has had only what that one says. */
export const joinedNews = (first: Untold, then: Untold): Untold => ({
  about: first.about && then.about && [...new Set([...first.about, ...then.about])],
  read: [...first.read, ...then.read.filter(line => !isAbout(first, line))],
  isNew: first.isNew || then.isNew,
  cancels: first.cancels || then.cancels,
  along: first.along || then.along ? [...(first.along ?? []), ...(then.along ?? [])] : undefined,
});

/** The lines of the paper for an order that has the lines `now`, with their ids. */
export function toldLines(untold: Untold, now: readonly OrderLine[]): OrderLine[] {
  const { read, isNew, cancels, along } = untold;
  const meant = now.filter(line => isAbout(untold, line));
  const standing = meant.filter(line => !line.canceled);
  if (isNew && !read.length) return standing;
  const news = paperNews(read, cancels ? standing : meant);
  if (!along || !news.length) return news;
  return now.filter(line =>
    meant.includes(line) ? !line.canceled || lineNamed(read, line.lineId) : line.lineId && along.includes(line.lineId),
  );
}

/** What a till has told the kitchen while no other till could hear of it. */
export interface ToldAlone {
  /** As it told them. */
  lines: readonly OrderLine[];
  /** The ids of those of which another till may have told the kitchen otherwise since. */
  shared: readonly string[];
  /** All of the order. What has joined it meanwhile, nobody else has told. */
  isWhole?: boolean;
}

/** `isKnown`: other tills know the dishes that are told for the first time. They may have changed one before they hear that it was cancelled. */
export function toldAlone(untold: Untold, now: readonly OrderLine[], isKnown: boolean, earlier?: ToldAlone): ToldAlone {
  const gone = untold.read.filter(({ lineId }) => !lineNamed(now, lineId)).map(line => ({ ...line, canceled: true }));
  const lines = [...now.filter(line => isAbout(untold, line)), ...gone];
  const [before, shared] = [earlier?.lines ?? [], earlier?.shared ?? []];
  const isShared = ({ lineId, canceled }: OrderLine) =>
    lineNamed(untold.read, lineId) ? !lineNamed(before, lineId) || shared.includes(lineId!) : canceled && isKnown;
  return {
    lines: [...before.filter(({ lineId }) => !lineNamed(lines, lineId)), ...lines],
    shared: [...shared, ...lines.filter(isShared).flatMap(({ lineId }) => lineId ?? [])],
    isWhole: earlier?.isWhole || !untold.about,
  };
}

const asNew = (line: OrderLine): OrderLine => ({ ...line, modified: undefined });

/** Where the kitchen may have it otherwise than the order has it `now`, it reads how a dish stands. "UPDATED" is no new food. */
export function toldAgain({ lines, shared, isWhole }: ToldAlone, now: readonly OrderLine[], cancels: boolean): OrderLine[] {
  const again = lines.flatMap(told => {
    const line = lineNamed(now, told.lineId);
    const isSure = !shared.includes(told.lineId!);
    if (!line || line.canceled) return (told.canceled && isSure) || (line && !cancels) ? [] : { ...told, ...line, canceled: true };
    if (told.canceled) return asNew(line);
    return isSure && told.quantity === line.quantity && !isNewsToKitchen(told, line) ? [] : { ...line, modified: true };
  });
  const joined = now.filter(line => isWhole && !line.canceled && !lineNamed(lines, line.lineId)).map(asNew);
  return [...joined, ...again.filter(line => !line.canceled), ...again.filter(line => line.canceled)];
}

/**
 * What a kitchen that has the lines `before` on paper still has to be told: dishes that were changed, new units, and those that have gone.
 * Cancelled lines are printed with their cancellation.
 */
export function paperNews(before: readonly OrderLine[], after: readonly OrderLine[]): OrderLine[] {
  const isSame = (one: OrderLine) => (other: OrderLine) => !!one.lineId && one.lineId === other.lineId;
  const wanted = after.filter(line => !line.canceled);
  const printed = before.filter(line => !line.canceled && !after.find(isSame(line))?.canceled);
  const changed = wanted.filter(line => {
    const was = printed.find(isSame(line));
    return was && isNewsToKitchen(was, line);
  });
  const unchanged = (lines: OrderLine[]) => unitsByWords(lines.filter(line => !changed.some(isSame(line))));
  const [had, has] = [unchanged(printed), unchanged(wanted)];
  const beyond = (dishes: typeof had, others: typeof had, mark: Partial<OrderLine>) =>
    [...dishes].flatMap(([words, line]) => {
      const quantity = line.quantity - (others.get(words)?.quantity ?? 0);
      return quantity > 0 ? [{ ...line, ...mark, quantity }] : [];
    });
  return [
    ...changed.map(line => ({ ...line, modified: true })),
    ...beyond(has, had, { modified: undefined }),
    ...beyond(had, has, { canceled: true }),
  ];
}
