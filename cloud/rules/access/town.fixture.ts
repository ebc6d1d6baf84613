import type { Accounts } from '../../auth/accounts';
import { connect, newProject, plainCloud } from '../../firestore/sdk.fixture';

/** A person's name is also their uid. The rival owns another shop, the customer none; the guest is not signed in. */
export const everybody = ['guest', 'customer', 'rival', 'staff', 'manager', 'owner', 'developer', 'admin'] as const;
export type Person = (typeof everybody)[number];

export const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000);

export const members = ['owner', 'manager', 'staff'];

export const order = (info: object = {}, detail: object = {}) => ({
  orderinfo: { uid: null, paid: null, orderno: '123456', ordertotal: 4.5, orderdate: hoursAgo(1), ...info },
  detail: { shopkey: 'cafe', tableno: 7, state: 1, processdone: null, ...detail },
});

const town = () => ({
  // The customer claims a shop in their own document, and the rival has a role there without being a member: neither counts.
  'user/customer': { name: 'Cleo', contact: CUSTOMERS_PHONE, shopkey: 'cafe', shopowner: 'owner' },
  'user/rival': { shopkey: 'bar' },
  'user/staff': { shopkey: 'cafe' },
  'user/manager': { shopkey: 'cafe' },
  'user/owner': { shopkey: 'cafe' },
  'user/developer': { developer: true },
  'user/admin': { admin: true },
  'list/bar': { uid: 'rival', members: ['rival'], status: 0 },
  'list/cafe': { uid: 'owner', members, status: 6, customer_options: { appFeeRate: 2 } },
  'list/cafe/private/codes': { password_manage: '1234' },
  'list/cafe/private/roles': { owner: 'owner', manager: 'manager', staff: 'staff', rival: 'manager' },
  'list/cafe/menu/latte': { name: 'Latte', price_pickup: 5 },
  'list/cafe/tableOrder/7/item/a': { orderitem: [{ menuname: 'Latte' }], note: 'No peanuts' },
  'order/a': order({ uid: 'customer' }),
});

export type TokenFor = (accounts: Accounts, project: string, person: Person) => string;

const genuineToken: TokenFor = (accounts, project, person) => accounts.idToken(project, person);

/** By path. */
export type Documents = Record<string, object>;

interface Visit {
  /** What the town holds besides. */
  documents?: Documents;
  tokenFor?: TokenFor;
}

/** The customer signs in with this number. */
export const CUSTOMERS_PHONE = '+61400000001';

/** A project of its own with two shops and their people, and a client through which one of them uses it. */
export async function townSeenBy(person: Person, { documents = {}, tokenFor = genuineToken }: Visit = {}) {
  const cloud = await plainCloud();
  const project = newProject();
  const stored = cloud.firestore.project(project);
  stored.batch(batch => Object.entries({ ...town(), ...documents }).forEach(([path, data]) => batch.set(path, data)));
  if (person === 'customer') await cloud.accounts.create(project, { uid: person, phone: CUSTOMERS_PHONE });
  const db = connect(cloud.origin, project, { guest: person === 'guest', token: tokenFor(cloud.accounts, project, person) });
  return { db, stored };
}
