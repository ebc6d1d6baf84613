/*
 * Keeps the parts into which a shop sorts its members. The list stands in the shop's document as
 * `partlist`, and a member's entry for the shop holds a copy of their part. Changing or deleting a
 * part therefore goes through `replace`, which writes both, while adding and moving touch the list
 * alone. The writes go into the team's transaction.
 */
import { type ShopPart, shopPath, userPath } from '#records';
import { entryFor, newPartRefusal, withEntryChanged, withPartMoved } from '#records/members';
import { denied, invalid, notFound } from '../../../errors';
import type { Input } from '../../../input';
import type { Action, Team } from './team';

const LONGEST_TITLE = 100;

const partsOf = ({ shop }: Team) => shop.partlist ?? [];
const store = ({ transaction, shopkey }: Team, partlist: ShopPart[]) => transaction.update(shopPath(shopkey), { partlist });

function namedPart(input: Input, team: Team): ShopPart {
  const part = partsOf(team).find(({ partkey }) => partkey === input.id('partkey'));
  if (!part) throw notFound('This part has been deleted.');
  return part;
}

/** Puts another part, or none, in the place of one: in the shop's list, and in the copies that its members hold. */
async function replace(team: Team, { partkey }: ShopPart, part: ShopPart | null) {
  // `people()` has read everybody before the loop starts, so no read follows the first update.
  for (const { id, user } of await team.people()) {
    if (user && entryFor(user, team.shopkey)?.part?.partkey === partkey)
      team.transaction.update(userPath(id), withEntryChanged(user, team.shopkey, { part }));
  }
  // The new part takes the old one's place in the order. For null the empty array flattens away:
  // of A, B, C with B deleted, A, C remain.
  const partlist = partsOf(team).flatMap(each => (each.partkey === partkey ? (part ?? []) : each));
  store(team, partlist);
}

/** Any member may put any other into a part. Without `partkey` they are released. */
export const setPart: Action = async (input, team) => {
  team.require('staff');
  const { id, user } = await team.member(input);
  const part = input.has('partkey') ? namedPart(input, team) : null;
  team.transaction.update(userPath(id), withEntryChanged(user, team.shopkey, { part }));
};

export const addPart: Action = async (input, team) => {
  team.require('manager');
  const part = { partkey: input.id('partkey'), title: input.text('title', LONGEST_TITLE) };
  // A refusal comes back as text and is thrown before anything is written.
  const refusal = newPartRefusal(partsOf(team), part.title);
  if (refusal) throw invalid(refusal);
  store(team, [...partsOf(team), part]);
};

export const editPart: Action = async (input, team) => {
  team.require('manager');
  if (input.has('hide') && !team.caller.admin) throw denied('Only administrators hide a part.');
  const part = namedPart(input, team);
  const title = input.optionalText('title', LONGEST_TITLE) ?? part.title;
  // Without `hide` in the input the stored value stays, so a manager who only changes the title
  // leaves a hidden part hidden.
  await replace(team, part, { ...part, title, hide: input.has('hide') ? input.flag('hide') : part.hide });
};

export const deletePart: Action = async (input, team) => {
  team.require('manager');
  await replace(team, namedPart(input, team), null);
};

export const movePart: Action = async (input, team) => {
  team.require('manager');
  store(team, withPartMoved(partsOf(team), namedPart(input, team).partkey, input.oneOf('direction', ['up', 'down'])));
};
