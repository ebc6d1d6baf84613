import type { SessionUser } from '#app';
import { isOwner, isOwnerOrManager, isPlatformStaff, type ShopRole } from '#records';
import type { Choice } from '#ui';

/** What decides which controls somebody sees. What they may really do, `shopMembers` decides. */
export function viewerOf(user: SessionUser | null | undefined) {
  return {
    uid: user?.uid,
    admin: !!user?.admin,
    developer: !!user?.developer,
    platform: isPlatformStaff(user),
    owns: isOwner(user?.shopowner),
    leads: isOwnerOrManager(user?.shopowner),
  };
}

export type MemberViewer = ReturnType<typeof viewerOf>;

/** The roles that the viewer can give. One that only their platform right allows carries `mark`; without a mark it is left out. */
export function roleChoices({ owns, leads }: MemberViewer, chosen: ShopRole | null, mark: string | undefined): Choice<ShopRole>[] {
  const roles = [
    ['staff', 'Staff', true],
    ['manager', 'Manager', leads],
    ['owner', 'Owner', owns],
  ] as const;
  return roles
    .filter(([, , isTheirs]) => isTheirs || mark !== undefined)
    .map(([value, label, isTheirs]) => ({ value, label: isTheirs ? label : label + mark, checked: value === chosen }));
}
