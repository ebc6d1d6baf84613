/*
 * Turns one fixed list of people into sign-in accounts and user profiles. `seedPeople` handles
 * everyone and then writes the owner, members and roles into both shops, which must be stored
 * beforehand. `seedPlatformStaff` handles only those with admin rights and touches no shop. Both
 * rely on the same password hash.
 */
import type { Shop, ShoplistEntry, ShopRole, ShopRoles, UserProfile } from '#records';
import { hashPassword } from '../auth/passwords';
import { serverTime } from '../functions/documents';
import { settings } from '../settings';
import { restaurant, type Seeding, testCafe } from './seeding';

interface Person {
  /** Also the uid, and the name of the mailbox. */
  role: string;
  name: string;
  /** In both shops. */
  shopRole?: ShopRole;
  rights?: Pick<UserProfile, 'admin' | 'developer' | 'driver'>;
}

/**
 * New people belong at the end, since the position in this list decides the phone number.
 */
const people: Person[] = [
  { role: 'customer', name: 'Casey Nguyen' },
  { role: 'owner', name: 'Olivia Marsh', shopRole: 'owner' },
  { role: 'manager', name: 'Marco Bellini', shopRole: 'manager' },
  { role: 'staff', name: 'Sam Okafor', shopRole: 'staff' },
  { role: 'driver', name: 'Dev Patel', rights: { driver: true } },
  { role: 'admin', name: 'Ada Lindqvist', rights: { admin: true } },
  { role: 'developer', name: 'Dana Kim', rights: { admin: true, developer: true } },
  { role: 'regular', name: 'Riley Brooks' },
  { role: 'chain', name: 'Charlie Rossi' },
  { role: 'casual', name: 'Kit Tanaka' },
  { role: 'till', name: 'Hana Sato' },
  { role: 'waiter', name: 'Will Turner' },
  { role: 'prepay', name: 'Pia Romano' },
  { role: 'basic', name: 'Ben Walker' },
  { role: 'cook', name: 'Min-jun Park' },
  { role: 'buffet', name: 'Bea Santos' },
  { role: 'host', name: 'Hugo Lin' },
  { role: 'bookings', name: 'Harper Quinn' },
  { role: 'roster', name: 'Rosa Keane' },
  { role: 'barista', name: 'Bo Whitfield' },
];

/**
 * The fifth person, the driver, gets a number ending in 5, which the past deliveries repeat as the
 * driver's contact.
 */
const accounts = people.map((person, index) => ({
  ...person,
  email: `${person.role}@example.com`,
  password: settings.seedPassword,
  phone: `+${61_400_000_001 + index}`,
}));

export const signIns = accounts.map(({ role, email, password, phone }) => ({ role, email, password, phone }));

/**
 * Hashed once as the module loads. Each account awaits this same promise, so they all share one
 * hash.
 */
const passwordHash = hashPassword(settings.seedPassword);

const shops = [restaurant, testCafe];

/**
 * Lists both shops under the same role, with the restaurant first and also as the current shop.
 * The pictures are read from the stored shops, and a missing one leaves the address undefined.
 */
function membership({ documents }: Seeding, role: ShopRole): UserProfile {
  const shoplist = shops.map(({ key, name }, index): ShoplistEntry => ({
    shopkey: key,
    shopname: name,
    role,
    index,
    imgthumbUrl: documents.get<Shop>(`list/${key}`)?.imgthumb?.url,
  }));
  return { accounttype: 'Business', shoplist, shopkey: restaurant.key, shopname: restaurant.name, shopowner: role };
}

/** In a platform without examples. They have no phone numbers: real text messages would bring strangers their codes. */
export async function seedPlatformStaff({ cloud, project, documents }: Seeding) {
  for (const { role: uid, name, email, rights } of accounts) {
    // Lets the admin and the developer through, as both hold the admin right.
    if (!rights?.admin) continue;
    await cloud.accounts.create(project, { uid, email, passwordHash: await passwordHash });
    documents.set(`user/${uid}`, { name, email, accounttype: 'Personal', ...rights, createdDate: serverTime() });
  }
}

export async function seedPeople(seeding: Seeding) {
  const { cloud, project, documents } = seeding;
  for (const { role, email, phone } of accounts)
    await cloud.accounts.create(project, { uid: role, email, phone, passwordHash: await passwordHash });

  const roles: ShopRoles = {};
  for (const { role: uid, name, email, phone, shopRole, rights } of accounts) {
    // Later spreads win, so a shop role turns the account type from Personal to Business.
    const profile: UserProfile = {
      name,
      email,
      contact: phone,
      accounttype: 'Personal',
      ...rights,
      ...(shopRole && membership(seeding, shopRole)),
    };
    documents.set(`user/${uid}`, { ...profile, createdDate: serverTime() });
    // Collected here so that the shops can be given the complete set after the loop.
    if (shopRole) roles[uid] = shopRole;
  }
  for (const { key } of shops) {
    // `owner` is the uid of the person with that role. An update keeps the shop's other fields.
    documents.update(`list/${key}`, { uid: 'owner', members: Object.keys(roles) } satisfies Shop);
    documents.set(`list/${key}/private/roles`, roles);
  }
}
