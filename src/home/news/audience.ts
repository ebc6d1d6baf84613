/*
 * Decides whether a reader may see a post, and converts line breaks between text and HTML. An
 * administrator sees every post; for others one matching target is enough, so a post without
 * targets reaches nobody else.
 */
import type { SessionUser } from '#app';
import type { NewsPost } from '#records';

type Reader = Pick<SessionUser, 'admin' | 'accounttype' | 'shopkey' | 'driver'>;

/** Without a reader it is a visitor. */
export function isMeantFor({ posttarget: target }: NewsPost, reader: Reader | null): boolean {
  if (!reader) return !!target?.personal;
  const { admin, shopkey, driver } = reader;
  const type = reader.accounttype?.toLowerCase();
  return !!(
    admin ||
    (target?.personal && type === 'personal') ||
    (target?.business && type === 'business' && shopkey) ||
    (target?.driver && driver) ||
    (shopkey && target?.shopkey?.includes(shopkey))
  );
}

export const nl2br = (text = '') => text.replaceAll('\n', '<br>');
/**
 * Takes `<br>`, `<br/>` and `<BR />` alike.
 */
export const br2nl = (html = '') => html.replace(/<br\s*\/?>/gi, '\n');
