import type { Database } from '#platform';
import { menuItemPath, type OptionSet, storedOptions } from '#records';

/** One choice of one item, as the screen that shows it knows it. */
export interface ChoiceAddress {
  shopkey: string;
  menukey: string;
  /** Found again by its key; an older set without one, by its name. */
  set: Pick<OptionSet, 'randomkey' | 'name'>;
  choice: string;
}

/** The item's option sets as they are stored now, or why nothing was stored. */
type SoldoutOutcome = OptionSet[] | 'lastChoice' | 'gone';

/** Marks a choice sold out or available on a fresh read of its item, so that an edit made meanwhile stays. Needs the server. */
export function setChoiceSoldout(db: Database, address: ChoiceAddress, soldout: boolean): Promise<SoldoutOutcome> {
  const path = menuItemPath(address.shopkey, address.menukey);
  const isTheSet = (set: OptionSet) => (address.set.randomkey ? set.randomkey === address.set.randomkey : set.name === address.set.name);
  return db.transaction(async transaction => {
    const options = storedOptions((await transaction.get(path))?.options ?? []);
    const set = options.find(set => isTheSet(set) && set.items.some(({ name }) => name === address.choice));
    const choice = set?.items.find(({ name }) => name === address.choice);
    if (!set || !choice) return 'gone';
    choice.soldout = soldout;
    if (set.items.every(other => other.soldout)) return 'lastChoice';
    transaction.update(path, { options });
    return options;
  });
}
