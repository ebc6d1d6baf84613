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
import { isHolderOf, isMemberOf, profileOf, uidOf } from '../../access';
import { deleteField, type Transaction } from '../../documents';
import type { Context } from '../../function';

/** Of a person's own document as JSON. A change may copy half of it, and numbers are stored at four times that length. */
const MOST_CHARACTERS = 100_000;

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
    return new Team(transaction, shopkey, { shop, roles, permissions }, rights);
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

  /** A new role begins without permissions, and whoever has none any more loses theirs. */
  recordRoles(roles: Partial<ShopRoles>) {
    const people = Object.keys(roles);
    if (this.stored.roles || people.some(uid => roles[uid]))
      this.transaction.merge(shopRolesPath(this.shopkey), Object.fromEntries(people.map(uid => [uid, roles[uid] ?? deleteField()])));
    for (const uid of people) this.permissions[uid] = {};
  }

  /** Comes after all reads. */
  store() {
    if (!isEqual(this.permissions, this.stored.permissions ?? {}))
      this.transaction.set(shopPermissionsPath(this.shopkey), this.permissions);
  }
}
