import { expect, it } from 'vitest';
import type { SessionUser } from '../session/session-user';
import { sectionsFor } from './entries';

const everybody = 'Become a Partner, News, Contact, Share App';
const platform = `Home, My details, Become a Driver, ${everybody}`;

it.each<{ who: string; user: Partial<SessionUser> | null; titles: string }>([
  { who: 'a visitor', user: null, titles: `Home, Sign in, ${everybody}` },
  { who: 'an owner', user: { shopkey: 'a', shopowner: 'owner' }, titles: `Home, My details, ${everybody}` },
  { who: 'a developer', user: { developer: true }, titles: platform },
  {
    who: 'an administrator',
    user: { admin: true },
    titles: `${platform}, Order Record, Shop Info, Sales Report, Summary, Business, User, Other`,
  },
  {
    who: 'an administrator and developer whose business has no shop',
    user: { admin: true, developer: true, accounttype: 'Business' },
    titles: `${platform}, Order Record, Register, Sales Report, Summary, Business, User, QR Scan Report, Driver Applicant, Other, Barcode Generator`,
  },
])('the drawer of $who', ({ user, titles }) => {
  const entries = sectionsFor(user && { uid: 'u', ...user }).flatMap(section => section.entries);
  expect(entries.map(entry => entry.title).join(', ')).toBe(titles);
});
