import { type Shop, type ShoplistEntry, type ShopRole, shopRolesPath, userPath, type UserProfile } from '#records';
import { entryFor, type MemberRecord, type MemberList, roleOf } from '#records/members';
import { isId } from '../../../input';
import { isHolderOf } from '../../access';
import type { Action, Person, Team } from './team';

/** Of whom this is known, nobody is told the e-mail address: any shop can make somebody a member by their number. */
const SHORTEST_NUMBER = 10;

export const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

export const nameOf = (user: UserProfile) => textOf(user.name) || textOf(user.nickname) || '';

export const wagesOf = ({ wages }: UserProfile) => (Array.isArray(wages) ? wages : []);

export const list: Action = async (_input, team): Promise<MemberList> => {
  team.require('staff');
  const { shop, stored, caller, transaction } = team;
  const people = await team.people();
  const holder = isId(shop.uid) ? await transaction.get(userPath(shop.uid)) : undefined;
  const members = people.flatMap(person => memberOf(person, team) ?? []);
  // In an older shop only the account holder leads, until they have had its members' roles before their eyes.
  if (!stored.roles && caller.uid === shop.uid) transaction.set(shopRolesPath(team.shopkey), rolesOf(members));
  return {
    title: shop.name ?? '',
    memberskey: team.members,
    members,
    membersOrdering: shop.membersOrdering ?? undefined,
    partlist: shop.partlist ?? [],
    holderuid: shop.uid,
    holder: holder && { name: nameOf(holder), contact: textOf(holder.contact) },
  };
};

function memberOf({ id, user }: Person, team: Team): MemberRecord | undefined {
  if (!user) return { id, name: 'Deleted User', contact: null, role: null, deleted: true };
  const { shopkey, shop, stored, caller } = team;
  const entry = entryFor(user, shopkey);
  // Somebody who wipes their own entry keeps their access, so they must not vanish from the owner's sight.
  if (!entry && !stored.roles?.[id]) return undefined;

  const permission = team.permissions[id] ?? {};
  return {
    id,
    name: nameOf(user),
    contact: textOf(user.contact),
    email: (textOf(user.contact) ?? '').length < SHORTEST_NUMBER ? textOf(user.email) : null,
    role: stored.roles ? (stored.roles[id] ?? team.roleOf(id) ?? 'staff') : claimedRole(id, entry, shop),
    shopPermission: Object.keys(permission).length ? permission : undefined,
    shoppart: shop.partlist?.find(part => part.partkey === entry?.part?.partkey),
    wage: team.callerIs('manager') || id === caller.uid ? wagesOf(user).find(wage => wage.shopkey === shopkey) : undefined,
    ...(caller.platform && { removedcandelete: !!user.removedcandelete, removedcansee: !!user.removedcansee }),
  };
}

/** Of an older shop only people's own documents tell. Nobody is an owner by that, or a waiter could shut the account holder out. */
function claimedRole(id: string, entry: ShoplistEntry | undefined, shop: Shop): ShopRole {
  if (isHolderOf(shop, id)) return 'owner';
  return roleOf(entry?.role) === 'staff' ? 'staff' : 'manager';
}

const rolesOf = (members: MemberRecord[]) => Object.fromEntries(members.flatMap(({ id, role }) => (role ? [[id, role] as const] : [])));
