/** The router reads brackets as outlets, and `encodeURIComponent` leaves them. */
const segment = (text: string | number) => encodeURIComponent(text).replaceAll('(', '%28').replaceAll(')', '%29');

/**
 * The path of a shop's page, encoded: for `navigateByUrl`, or after the app's address in a link.
 * `then` is a table number, "takeaway", or a child page such as "thanksvisit".
 */
export function shopAddress(shopkey: string, name: string | null | undefined, then?: string | number | null): string {
  // An empty segment or one of dots would vanish, and the table would be read as the name.
  const title = name && !/^\.\.?$/.test(name) ? name : '-';
  const segments = then == null || then === '' ? [shopkey, title] : [shopkey, title, then];
  return `/home/list/shop/${segments.map(segment).join('/')}`;
}

/** The path that a QR link's code holds. */
export const qrAddress = (linkId: string) => `/q/${segment(linkId)}`;
