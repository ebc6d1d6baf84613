import type { Shop, ShopCodes } from '#records';

/** A shop's codes: those of `private/codes`, and for the rest what an older shop document still holds. */
export function codesOf(shop: Shop, stored: ShopCodes): ShopCodes {
  const { password_manage, password_clearbill, unlockcode } = shop;
  const provisionAccessToken = shop.uber?.provisionAccessToken;
  return { password_manage, password_clearbill, unlockcode, uber: provisionAccessToken ? { provisionAccessToken } : undefined, ...stored };
}

export function withoutCodes(shop: Shop): Shop {
  const uber = shop.uber && { ...shop.uber, provisionAccessToken: undefined };
  return { ...shop, password_manage: undefined, password_clearbill: undefined, unlockcode: undefined, uber };
}
