import type { GroupCategory, Keyed, LimitTime, MenuCategory } from '#records';
import { distinctGroups, keyedGroups } from './groups/group-rules';
import { keyedLimits } from './limits/limit-rows';
import type { storedLists } from './manager-inputs';

interface Lists {
  limittime: LimitTime[];
  groupCategories: GroupCategory[];
}

/**
 * Categories name their time window and their groups. While one device renames these, another may give them to a category, which would then be
 * sold at all hours: so each name is looked up in what either device had, and followed by its key.
 */
export class RenamedLists {
  private readonly known: Lists;

  constructor(
    private readonly settled: Lists,
    shown: Lists,
    { limittime, groupCategories }: ReturnType<typeof storedLists>,
  ) {
    this.known = {
      limittime: [...shown.limittime, ...keyedLimits(limittime ?? [])],
      groupCategories: [...shown.groupCategories, ...keyedGroups(groupCategories ?? [])],
    };
  }

  category(category: MenuCategory): MenuCategory {
    const window = latest(this.settled.limittime, this.known.limittime, ({ label }) => label === category.limit);
    return { ...category, limit: window?.label ?? category.limit, groupCate: this.groups(category.groupCate ?? []) };
  }

  groups(memberships: GroupCategory[]): GroupCategory[] {
    const followed = memberships.map(membership => {
      const group = latest(this.settled.groupCategories, this.known.groupCategories, ({ slug }) => slug === membership.slug);
      return group ? { ...membership, name: group.name, slug: group.slug } : membership;
    });
    return distinctGroups(followed);
  }
}

function latest<Entry extends Keyed>(settled: Entry[], known: Entry[], isNamed: (entry: Entry) => boolean) {
  const key = known.find(isNamed)?.key;
  return settled.find(isNamed) ?? settled.find(entry => key && entry.key === key);
}
