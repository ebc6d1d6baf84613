import { nameOfShop, shopPath, userPath, usersPath } from '#records';
import {
  entryFor,
  type FoundPerson,
  type HandOverOutcome,
  SHOP_ROLES,
  withEntryChanged,
  withShopJoined,
  withShopLeft,
} from '#records/members';
import { denied, notFound } from '../../../errors';
import { type Input, isId } from '../../../input';
import { isHolderOf } from '../../access';
import { arrayUnion, deleteField } from '../../documents';
import { tellStaff } from '../../tell-staff';
import { nameOf, textOf } from './list';
import type { Action, Team } from './team';

/** More than one has a number only where the platform's staff have typed it in. */
const MOST_FOUND = 5;

const withNumber = (input: Input, { transaction }: Team) =>
  transaction.list({ collection: usersPath, where: [['contact', '==', input.text('contact', 254)]], limit: MOST_FOUND });

/** `account` is whose sign-in address the given e-mail is. */
async function search(input: Input, team: Team) {
  if (!input.has('email')) return withNumber(input, team);
  if (!team.caller.platform) throw denied('Only administrators and developers search by email.');
  const id = input.optionalText('account');
  const data = id && (await team.transaction.get(userPath(id)));
  return data ? [{ id, data }] : [];
}

export const find: Action = async (input, team): Promise<FoundPerson[]> => {
  team.require('manager');
  return (await search(input, team)).map(({ id, data }) => ({
    id,
    name: nameOf(data),
    contact: input.has('email') ? textOf(data.contact) : undefined,
    registered: !!entryFor(data, team.shopkey),
  }));
};

export const add: Action = async (input, team) => {
  const { shopkey, shop, transaction } = team;
  const [uid, role] = [input.id('uid'), input.oneOf('role', SHOP_ROLES)];
  team.require(role === 'owner' ? 'owner' : 'manager');
  const user = (await search(input, team)).find(({ id }) => id === uid)?.data;
  if (!user) throw notFound('This person was not found.');

  const hasEntry = !!entryFor(user, shopkey);
  if (hasEntry && team.members.includes(uid)) return;
  if (team.roleOf(uid) === 'owner') team.require('owner');
  // A till that is running would otherwise leave its own shop, and anybody who knows its number could have it do so.
  const switching = !user.shopkey;
  const joined = hasEntry
    ? withEntryChanged(user, shopkey, { role, permission: {} })
    : withShopJoined(user, { shopkey, shopname: nameOfShop(shop), role }, { switching });
  transaction.update(userPath(uid), joined);
  transaction.update(shopPath(shopkey), { members: arrayUnion(uid) });
  if (uid === shop.uid && role === 'owner') transaction.update(shopPath(shopkey), { holderRemoved: deleteField() });
  team.recordRoles({ [uid]: role });
};

/** Of an id that stands twice only one goes, and the member stays. The account holder loses their rights like anybody, and stays named. */
export const remove: Action = async (input, team) => {
  const { shopkey, shop, members, transaction } = team;
  const uid = input.id('uid');
  // Or a manager could throw out those who made them one.
  if (uid !== team.caller.uid) team.require(team.roleOf(uid) === 'owner' ? 'owner' : 'manager');
  const at = members.indexOf(uid);
  if (at < 0) return;

  // Nobody could take them back but the platform. A till is often signed in as them, and another owner could have the shop alone.
  if (uid === shop.uid && !team.caller.platform && members.lastIndexOf(uid) === at)
    throw denied('The account holder hands the shop over first.');

  const user = await transaction.get(userPath(uid));
  const isRepair = user && members.lastIndexOf(uid) !== at;
  transaction.update(shopPath(shopkey), { members: isRepair ? members.toSpliced(at, 1) : members.filter(id => id !== uid) });
  if (isRepair) return;
  if (uid === shop.uid) transaction.update(shopPath(shopkey), { holderRemoved: true });
  if (user) team.tell(uid, user, withShopLeft(user, shopkey, 'removed'));
  team.recordRoles({ [uid]: undefined });
  team.leavers.push(uid);
};

const PAID_TO_FORMER_HOLDER =
  'This shop has a new account holder. Its card payments go on to the bank account of the former one until Servora has changed that: ' +
  "please submit 'Contact > Enquiry'.";

export const handOver: Action = async (input, team): Promise<HandOverOutcome> => {
  const { shopkey, shop, caller, transaction } = team;
  if (!caller.admin && !isHolderOf(shop, caller.uid)) throw denied('Only the account holder hands the shop over.');
  const found = await withNumber(input, team);
  if (found.length !== 1) return found.length ? 'several' : 'nobody';
  const [{ id: heir, data: user }] = found;
  if (isHolderOf(shop, heir)) return 'holder';

  const former = isId(shop.uid) && shop.uid !== heir ? shop.uid : undefined;
  const formerUser = former && (await transaction.get(userPath(former)));
  const inherited = entryFor(user, shopkey)
    ? withEntryChanged({ ...user, shopkey: user.shopkey || shopkey }, shopkey, { role: 'owner', permission: undefined })
    : withShopJoined(user, { shopkey, shopname: nameOfShop(shop), role: 'owner' }, { switching: !user.shopkey });
  transaction.update(userPath(heir), inherited);
  if (formerUser) transaction.update(userPath(former), withShopLeft(formerUser, shopkey, 'handed over'));

  const staying = team.members.filter(id => id !== former);
  const members = staying.includes(heir) ? staying : [heir, ...staying];
  transaction.update(shopPath(shopkey), { uid: heir, members, holderRemoved: deleteField() });
  team.recordRoles({ [heir]: 'owner', ...(former && { [former]: undefined }) });
  if (former) team.leavers.push(former);
  // Only the platform knows the bank accounts.
  if (former && (shop.EFTPOS?.detail || shop.appPayable)) tellStaff(transaction, shopkey, 'handed-over', PAID_TO_FORMER_HOLDER);
  return 'done';
};
