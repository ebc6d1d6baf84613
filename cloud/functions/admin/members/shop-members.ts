import { denied } from '../../../errors';
import { actsForPlatform, isApprovedShop, requireMember, requireSignIn } from '../../access';
import { audienceOf } from '../../app/topics';
import type { CloudFunction, Context } from '../../function';
import { add, find, handOver, remove } from './joining';
import { list } from './list';
import { addPart, deletePart, editPart, movePart, setPart } from './parts';
import { setCanGenerate, setPermission, setRole, setWages } from './rights';
import { type Action, Team } from './team';

const actions = {
  list,
  find,
  add,
  remove,
  handOver,
  setRole,
  setPermission,
  setCanGenerate,
  setWages,
  setPart,
  addPart,
  editPart,
  deletePart,
  movePart,
} satisfies Record<string, Action>;

type ActionName = keyof typeof actions;

/** Each tells whether a phone number has an account. */
const SEARCHES: ActionName[] = ['find', 'add', 'handOver'];

/** Everything that a shop does to its people. No device may write another person's document, nor add to a shop's `members`. */
export const shopMembers: CloudFunction = {
  async call(input, context) {
    requireSignIn(context);
    const shopkey = input.id('shopkey');
    const action = input.oneOf('action', Object.keys(actions) as ActionName[]);
    if (SEARCHES.includes(action)) await admitSearch(shopkey, context);
    const account = input.has('email') ? await context.accounts.uidOf(input.text('email', 254)) : undefined;

    const { answer, leavers } = await context.documents.transaction(async transaction => {
      const team = await Team.read(transaction, shopkey, context);
      if (team.callerIs('staff')) await team.adoptPermissions();
      const answer = await actions[action](input.with({ account }), team);
      team.store();
      return { answer, leavers: team.leavers };
    });
    if (leavers.length && (await audienceOf(context, shopkey)) === 'shop')
      await Promise.all(leavers.map(uid => context.push.expel(uid, shopkey)));
    return answer;
  },
};

/** Only a member's search counts, or the guests on a shop's network could keep it from taking anybody on. */
async function admitSearch(shopkey: string, context: Context) {
  if (await actsForPlatform(context)) return;
  await requireMember(context, shopkey);
  if (!(await isApprovedShop(context.documents, shopkey))) throw denied('A shop can add people once it is approved.');
  await context.limits.spend('searches for a person', shopkey, context.address);
}
