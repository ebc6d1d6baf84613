import {
  isEqual,
  isPlatformStaff,
  type Shop,
  shopPath,
  type ShopPermission,
  shopPermissionsPath,
  type ShopRole,
  type ShopRoles,
  shopRolesPath,
  userPath,
  type UserProfile,
} from '#records';
import { changedPermission, entryFor, SHOP_ROLES } from '#records/members';
import { denied, notFound } from '../../../errors';
import { type Input, isId } from '../../../input';
import { isHolderOf, isMemberOf, profileOf, requireOwnHand, uidOf } from '../../access';
import { deleteField, type Transaction } from '../../documents';
import type { Context } from '../../function';

/** Of a person's own document as JSON. A change may copy half of it, and numbers are stored at four times that length. */
const MOST_CHARACTERS = 100_000;

/** How an owner's "no" is stored. */
const FORBIDDEN = [
  ['refundable', false],
  ['checkReport', false],
  ['disablePOSAccess', true],
  ['disableBookingAccess', true],
  ['disableWaitlist', true],
] as const satisfies [keyof ShopPermission, boolean][];

/** With these somebody can give money back, or be paid for hours that they have not worked. */
const WORTH_MONEY = ['refundable', 'rosterQR_generator'] as const satisfies (keyof ShopPermission)[];

type Permissions = Partial<Record<string, ShopPermission>>;

/** One thing that can be done to a shop's people. It runs in a transaction, and perhaps more than once. */
export type Action = (input: Input, team: Team) => Promise<unknown>;

export interface Person {
  id: string;
  /** Absent for a deleted user. */
  user?: UserProfile;
}

interface Stored {
  shop: Shop;
  /** Older shops have none. */
  roles?: ShopRoles;
  permissions?: Permissions;
}

/** A shop's people as one transaction sees them, and what the caller is among them. */
export class Team {
  /** Those whose devices are to leave the shop's push topic once the transaction is stored. */
  readonly leavers: string[] = [];
  readonly shop: Shop;
  readonly members: string[];
  /** Each member's. */
  readonly permissions: Permissions;

  private constructor(
    readonly transaction: Transaction,
    readonly shopkey: string,
    readonly stored: Stored,
    readonly caller: { uid?: string; admin: boolean; platform: boolean },
    private readonly context: Context,
  ) {
    this.shop = stored.shop;
    this.permissions = { ...stored.permissions };
    this.members = Array.isArray(this.shop.members) ? this.shop.members.filter(isId) : [];
  }

  static async read(transaction: Transaction, shopkey: string, context: Context): Promise<Team> {
    const [shop, roles, permissions, profile] = await Promise.all([
      transaction.get(shopPath(shopkey)),
      transaction.get(shopRolesPath(shopkey)),
      transaction.get(shopPermissionsPath(shopkey)),
      profileOf({ caller: context.caller, documents: transaction }),
    ]);
    if (!shop) throw notFound('There is no such shop.');
    const rights = { uid: uidOf(context), admin: !!profile?.admin, platform: isPlatformStaff(profile) };
    return new Team(transaction, shopkey, { shop, roles, permissions }, rights, context);
  }

  /**
   * In older shops, permissions stand only in the members' own documents. What those forbid holds from now on. But members can write them, so
   * an owner gives anew what is worth money.
   */
  async adoptPermissions() {
    for (const { id, user = {} } of await this.people(this.members.filter(uid => !this.permissions[uid]))) {
      const copy = user.shopkey === this.shopkey ? user.shopPermission : undefined;
      const permission = changedPermission(copy, changedPermission(entryFor(user, this.shopkey)?.permission, {}));
      for (const right of WORTH_MONEY) if (permission[right]) delete permission[right];
      this.permissions[id] = permission;
    }
  }

  /** By the shop's own documents; what people write about themselves counts for nothing. */
  roleOf(uid: string | undefined): ShopRole | undefined {
    if (!uid || !isMemberOf(this.shop, uid)) return undefined;
    return isHolderOf(this.shop, uid) ? 'owner' : (this.stored.roles?.[uid] ?? 'staff');
  }

  /** The caller has this role or a higher one. The platform's staff act as owners. */
  callerIs(least: ShopRole): boolean {
    const role = this.caller.platform ? 'owner' : this.roleOf(this.caller.uid);
    return !!role && SHOP_ROLES.indexOf(role) <= SHOP_ROLES.indexOf(least);
  }

  require(least: ShopRole) {
    if (!this.callerIs('staff')) throw denied('This is for members of the shop.');
    if (!this.callerIs(least)) throw denied(`This is for the shop's ${least === 'owner' ? 'owners' : 'owners and managers'}.`);
  }

  requireOwnHand() {
    if (!this.caller.platform) requireOwnHand(this.context);
  }

  /** The member that the request names. */
  async member(input: Input): Promise<Required<Person>> {
    const id = input.id('uid');
    const user = isMemberOf(this.shop, id) && (await this.transaction.get(userPath(id)));
    if (!user) throw notFound('This person is no longer a member of the shop.');
    return { id, user };
  }

  people(uids = this.members): Promise<Person[]> {
    return Promise.all([...new Set(uids)].map(async id => ({ id, user: await this.transaction.get(userPath(id)) })));
  }

  /** A person's own document only tells their screens what they are here. One that they have filled up must not keep them in their place. */
  tell(uid: string, user: UserProfile, changes: Partial<UserProfile>) {
    if (JSON.stringify(user).length < MOST_CHARACTERS) this.transaction.update(userPath(uid), changes);
  }

  /** A new role begins without permissions. Those of `undefined` lose theirs, but not what is forbidden to them: a manager may add them again. */
  recordRoles(roles: Partial<ShopRoles>) {
    const people = Object.keys(roles);
    const givesRole = people.some(uid => roles[uid]);
    // A waiter could also demote those who would notice him.
    if (givesRole) this.requireOwnHand();
    if (this.stored.roles || givesRole)
      this.transaction.merge(shopRolesPath(this.shopkey), Object.fromEntries(people.map(uid => [uid, roles[uid] ?? deleteField()])));
    this.recordPermissions(Object.fromEntries(people.map(uid => [uid, roles[uid] ? this.limitsFor(uid) : this.forbiddenTo(uid)])));
  }

  /** What a member may not do in a new role: managers lift nothing that an owner has forbidden them or the member, who may be their own second account. */
  limitsFor(uid: string): ShopPermission {
    return this.callerIs('owner') ? {} : this.forbiddenTo(uid, this.caller.uid);
  }

  private forbiddenTo(...people: (string | undefined)[]): ShopPermission {
    const held = people.map(uid => this.permissions[uid ?? '']);
    return Object.fromEntries(FORBIDDEN.filter(([flag, value]) => held.some(permission => permission?.[flag] === value)));
  }

  recordPermissions(changed: Permissions) {
    for (const [uid, after = {}] of Object.entries(changed)) {
      const before = this.permissions[uid] ?? {};
      // Also what is newly forbidden: it would close the till to everybody but the waiter who stands at it.
      const changesLimits = FORBIDDEN.some(([flag, value]) => (before[flag] === value) !== (after[flag] === value));
      if (changesLimits || WORTH_MONEY.some(flag => after[flag] && !before[flag])) this.requireOwnHand();
    }
    Object.assign(this.permissions, changed);
  }

  /** Comes after all reads. */
  store() {
    if (!isEqual(this.permissions, this.stored.permissions ?? {}))
      this.transaction.set(shopPermissionsPath(this.shopkey), this.permissions);
  }
}
