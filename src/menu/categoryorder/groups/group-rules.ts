import { deepCopy, type GroupCategory, slugOf, withKeys } from '#records';

/** A category, or the "Plate Item" row. */
export interface Member {
  groupCate?: GroupCategory[];
}

/** Administrators may add more. */
export const MOST_GROUPS = 10;

const PALETTE = ['danger', 'warning', 'success', 'secondary', 'primary', 'custom', ...[2, 3, 4, 5, 6, 7, 8, 9, 10].map(n => `custom${n}`)];

/** A copy without the count that menus keep on their groups while they show them. */
export function storedGroup(shown: GroupCategory & { soldoutCount?: number }): GroupCategory {
  const group = deepCopy(shown);
  delete group.soldoutCount;
  return group;
}

export const keyedGroups = (groups: readonly GroupCategory[]) => withKeys(groups.map(storedGroup), ({ slug }) => slug);

/** The first of each slug. */
export function distinctGroups(groups: readonly GroupCategory[]): GroupCategory[] {
  return groups.filter((group, at) => groups.findIndex(({ slug }) => slug === group.slug) === at);
}

export function newGroup(name: string, groups: readonly GroupCategory[]): GroupCategory {
  const color = PALETTE.find(color => !groups.some(group => group.color === color)) ?? 'light';
  return keyedGroups([...groups, { name, slug: slugOf(name), color, count: 0 }]).at(-1)!;
}

export const belongsTo = (member: Member, group: GroupCategory | undefined) => !!member.groupCate?.some(({ slug }) => slug === group?.slug);

export function setMembership(member: Member, group: GroupCategory, belongs: boolean) {
  if (belongs === belongsTo(member, group)) return;
  const others = (member.groupCate ?? []).filter(({ slug }) => slug !== group.slug);
  member.groupCate = belongs ? [...others, deepCopy(group)] : others;
}

export function countGroups(groups: readonly GroupCategory[], members: readonly Member[]) {
  for (const group of groups) group.count = members.filter(member => belongsTo(member, group)).length;
}

export function renameGroup(group: GroupCategory, name: string, members: readonly Member[]) {
  const memberships = members.flatMap(member => member.groupCate ?? []).filter(({ slug }) => slug === group.slug);
  for (const copy of [...memberships, group]) Object.assign(copy, { name, slug: slugOf(name) });
}
