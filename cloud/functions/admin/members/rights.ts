/*
 * Changes what members may do and what they are paid. Roles and permissions count by the shop's
 * own documents, which `recordRoles` and `team.permissions` feed, and `tell` copies them to the
 * member's document. Permissions changed here are written only when `store()` runs after the
 * action. Wages go to the member's document alone.
 */
import { userPath } from '#records';
import { changedPermission, type PermissionChanges, SHOP_PERMISSIONS, SHOP_ROLES, withEntryChanged } from '#records/members';
import { denied, invalid } from '../../../errors';
import type { Input } from '../../../input';
import { wagesOf } from './list';
import type { Action, Person, Team } from './team';

export const setRole: Action = async (input, team) => {
  const role = input.oneOf('role', SHOP_ROLES);
  team.require(role === 'owner' ? 'owner' : 'manager');
  const { id, user } = await team.member(input);
  // The check above guards only the giving of ownership. This one keeps a manager from taking it
  // away.
  if (!team.callerIs('owner') && team.roleOf(id) === 'owner') throw denied("You can not change this member's role");
  team.tell(id, user, withEntryChanged(user, team.shopkey, { role, permission: {} }));
  team.recordRoles({ [id]: role });
};

export const setPermission: Action = async (input, team) => {
  team.require('owner');
  const member = await team.member(input);
  if (team.roleOf(member.id) === 'owner') throw denied('An owner has every permission.');
  const sent = input.object('changes');
  // A flag that was not sent stays out of the changes. One that was named but that `has` does not
  // count goes on as null.
  const named = SHOP_PERMISSIONS.filter(flag => Object.hasOwn(sent.values, flag));
  permit(member, Object.fromEntries(named.map(flag => [flag, sent.has(flag) ? sent.flag(flag) : null])), team);
};

/** The one permission that managers give too: to make the roster's attendance codes. */
export const setCanGenerate: Action = async (input, team) => {
  team.require('manager');
  permit(await team.member(input), { rosterQR_generator: input.flag('allowed') }, team);
};

function permit({ id, user }: Required<Person>, changes: PermissionChanges, team: Team) {
  const permission = changedPermission(team.permissions[id], changes);
  // The top-level copy of `rosterQR_generator` is written only if the change names it, so other
  // changes leave it alone.
  team.tell(id, user, {
    ...withEntryChanged(user, team.shopkey, { permission }),
    ...('rosterQR_generator' in changes && { rosterQR_generator: !!permission.rosterQR_generator }),
  });
  // Set even where `tell` skipped a document that is too long, as rights are judged by this
  // record.
  team.permissions[id] = permission;
}

export const setWages: Action = async (input, team) => {
  team.require('manager');
  const { id, user } = await team.member(input);
  const weekday = rate(input, 'weekday');
  const weekend = rate(input, 'weekend') ?? weekday;
  // Missing rates fall back in turn: weekday 20 alone gives 20 for all three, while weekday 20 and
  // weekend 25 give holiday 25.
  const wage = { shopkey: team.shopkey, weekday, weekend, holiday: rate(input, 'holiday') ?? weekend };
  // Replaces this shop's wage and keeps those of other shops.
  team.transaction.update(userPath(id), { wages: [...wagesOf(user).filter(({ shopkey }) => shopkey !== team.shopkey), wage] });
  return wage;
};

function rate(input: Input, name: string): string | null {
  const typed = input.optionalText(name, 20) ?? null;
  // "12", "12.5", "12." and ".5" pass; "-1", "1e3" and "." do not. The rate stays text.
  if (typed && !/^(\d+\.?\d*|\.\d+)$/.test(typed)) throw invalid('An hourly rate is a number of 0 or more.');
  return typed;
}
