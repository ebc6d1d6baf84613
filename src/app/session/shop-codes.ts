import { type Database, deleteField } from '#platform';
import { type Shop, type ShopCodes, shopCodesPath, shopPath } from '#records';

const CODES = ['password_manage', 'password_clearbill', 'unlockcode'] as const;
const OF_STORE = ['email', 'phoneNumber', 'provisionAccessToken'] as const;

/** A shop's codes: those of `private/codes`, and for the rest what an older shop document still holds. */
export function codesOf(shop: Shop, stored: ShopCodes): ShopCodes {
  const { password_manage, password_clearbill, unlockcode } = shop;
  const provisionAccessToken = shop.uber?.provisionAccessToken;
  return { password_manage, password_clearbill, unlockcode, uber: provisionAccessToken ? { provisionAccessToken } : undefined, ...stored };
}

/** For whoever is asked for the management password: in a shop without one, no entry is right. Nothing while the codes are not known. */
export const missingPassword = (codes: ShopCodes | undefined) =>
  codes && !codes.password_manage
    ? 'Your shop has no password for management yet. An owner or manager can set one in the settings.'
    : undefined;

/** While the codes are not known, which says nothing about an entry. */
export const UNKNOWN_PASSWORD = 'The password cannot be checked. Check the connection and try again.';

export function withoutCodes(shop: Shop): Shop {
  const uber = shop.uber && { ...shop.uber, provisionAccessToken: undefined };
  return { ...shop, password_manage: undefined, password_clearbill: undefined, unlockcode: undefined, uber };
}

/**
 * An older shop holds its codes where every customer can read them, and one opens the tablets at its tables; so it does with its owner's
 * number and token at the marketplace. Those that were set anew since stay as they are.
 */
export async function hideOldCodes(db: Database, shopkey: string, shop: Shop) {
  const heldBy = (holder?: Shop) => [
    ...CODES.filter(code => holder?.[code] != null),
    ...OF_STORE.filter(name => holder?.uber?.[name] != null).map(name => `uber.${name}` as const),
  ];
  if (!heldBy(shop).length) return;
  await db.transaction(async transaction => {
    const [stored, codes] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(shopCodesPath(shopkey))]);
    const exposed = heldBy(stored);
    if (!stored || !exposed.length) return;
    transaction.set(shopCodesPath(shopkey), {
      ...held(stored, CODES),
      ...(stored.uber && { uber: held(stored.uber, OF_STORE) }),
      ...codes,
    });
    transaction.update(shopPath(shopkey), Object.fromEntries(exposed.map(path => [path, deleteField()])));
  });
}

const held = <Holder extends object>(holder: Holder, names: readonly (keyof Holder)[]) =>
  Object.fromEntries(names.filter(name => holder[name] != null).map(name => [name, holder[name]]));
