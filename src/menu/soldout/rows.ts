import { isMultipleChoice, type MenuItem, type OptionChoice, type OptionSet } from '#records';

export type SoldoutFilter = 'contain' | 'match';
export type SearchedItem = Pick<MenuItem, 'name' | 'options'> & { id?: string };

export interface SoldoutRow {
  item: SearchedItem;
  set: OptionSet;
  setPosition: number;
  choice: OptionChoice;
  position: number;
  ticked: boolean;
  /** Why the row cannot be ticked. */
  reason?: string;
}

/** Words of one letter would match nearly everything, so they match nothing. */
export function matchingRows(items: readonly SearchedItem[], keyword: string, filter: SoldoutFilter): SoldoutRow[] {
  const words = (filter === 'match' ? [keyword] : keyword.split(' ')).filter(word => word.length > 1);
  const matches = ({ name }: OptionChoice) => words.some(word => (filter === 'match' ? name === word : name?.includes(word)));
  return items.flatMap(item =>
    (item.options ?? []).flatMap((set, setPosition) =>
      (set.items ?? []).flatMap((choice, position) => {
        if (!matches(choice)) return [];
        const reason = position === 0 && !isMultipleChoice(set) ? 'The first of single selection can not be sold out.' : undefined;
        return { item, set, setPosition, choice, position, ticked: !reason, reason };
      }),
    ),
  );
}

/** The row's choice in sets that may have been rearranged since the row was listed. */
export function findChoice(sets: readonly OptionSet[], row: SoldoutRow): OptionChoice | undefined {
  const isTheSet = (set?: OptionSet) => set && (row.set.randomkey ? set.randomkey === row.set.randomkey : set.name === row.set.name);
  const choices = [sets[row.setPosition], ...sets].find(isTheSet)?.items ?? [];
  return [choices[row.position], ...choices].find(choice => choice?.name === row.choice.name);
}
