import type { ShopPart, ShopPermission, ShopRole, WageEntry } from '#records';
import { type MemberList, roleOf } from '#records/members';
import type { RosterRecord } from '#records/roster';

export interface RosterMember {
  uid: string;
  name: string;
  role: ShopRole | null;
  shoppart?: ShopPart | null;
  shopPermission?: ShopPermission;
  wage?: WageEntry;
  /** Known only from a record: somebody who has left. */
  noShopStaff?: boolean;
}

/** Part by part, then those without one. */
export function rosterMembers({ members, partlist }: Pick<MemberList, 'members' | 'partlist'>) {
  const place = ({ shoppart }: RosterMember) => {
    const at = partlist.findIndex(({ partkey }) => partkey === shoppart?.partkey);
    return at < 0 ? partlist.length : at;
  };
  const all = members
    .filter(({ deleted }) => !deleted)
    .map(({ id, name, role, shoppart, shopPermission, wage }): RosterMember => ({ uid: id, name, role, shoppart, shopPermission, wage }));
  return {
    memberList: all.filter(member => !member.shopPermission?.hideRoster).sort((a, b) => place(a) - place(b)),
    hidingMember: all.filter(member => member.shopPermission?.hideRoster),
  };
}

/** One entry for everybody who has a record and is not among `known`. */
export function formerMembers(records: Pick<RosterRecord, 'uid' | 'name' | 'role'>[], known: RosterMember[]): RosterMember[] {
  const uids = new Set(known.map(({ uid }) => uid));
  const strangers = new Map(records.filter(({ uid }) => !uids.has(uid)).map(record => [record.uid, record]));
  return [...strangers.values()].map(({ uid, name, role }) => ({
    uid,
    name: name ?? '',
    role: role ? roleOf(role) : null,
    noShopStaff: true,
  }));
}

/** The heading that stands before a member's row, where a part begins or the parts end. */
export function dividerBefore({ shoppart }: RosterMember, previous?: RosterMember): string | undefined {
  if (shoppart?.partkey === previous?.shoppart?.partkey) return undefined;
  return shoppart ? shoppart.title : 'Member';
}

export const canGenerate = ({ role, shopPermission }: RosterMember) =>
  shopPermission?.rosterQR_generator ?? (role === 'owner' || role === 'manager');
