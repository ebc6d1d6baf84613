import { isBarred, type SessionUser } from '#app';
import { isOwnerOrManager } from '#records';

/** What the person looking at a shop's page is to that shop. A visitor is none of it, nor is a member who is barred. */
export type ShopViewer = ReturnType<typeof viewerOf>;

export function viewerOf(user: SessionUser | null | undefined, shopkey: string) {
  const member = !!shopkey && user?.shopkey === shopkey && !isBarred(user);
  const manager = member && isOwnerOrManager(user.shopowner);
  return {
    admin: !!user?.admin,
    developer: !!user?.developer,
    member,
    manager,
    categoryEditor: manager || (member && !!user.shopPermission?.categorySetup),
  };
}
