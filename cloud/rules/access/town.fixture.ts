import { DocumentSnapshot, type Firestore, QuerySnapshot } from 'firebase/firestore';
import { HOUR_MS } from '#records';
import type { Accounts } from '../../auth/accounts';
import { emptyEmulated, emulatedDocuments, emulatorAddress, unsigned } from '../../hosted/emulator/documents.fixture';
import { connect, newProject, plainCloud } from '../../firestore/sdk.fixture';

/** A person's name is also their uid. The rival owns another shop, the customer none; the guest is not signed in. */
export const everybody = ['guest', 'customer', 'rival', 'staff', 'manager', 'owner', 'developer', 'admin'] as const;
export type Person = (typeof everybody)[number];

export const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS);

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

async function clientOf(person: Person, project: string, { tokenFor = genuineToken, lasting = false }) {
  const { accounts, origin } = await plainCloud();
  if (person === 'customer') await accounts.create(project, { uid: person, phone: CUSTOMERS_PHONE });
  const token = tokenFor(accounts, project, person);
  return connect(emulatorAddress ?? origin, project, {
    guest: person === 'guest',
    lasting,
    token: emulatorAddress ? unsigned(token) : token,
  });
}

async function buildTown(project: string, documents: Documents = {}) {
  const stored = emulatorAddress ? emulatedDocuments(project) : (await plainCloud()).firestore.project(project);
  stored.batch(batch => Object.entries({ ...town(), ...documents }).forEach(([path, data]) => batch.set(path, data)));
  return stored;
}

/** A project of its own with two shops and their people, and a client through which one of them uses it. */
export async function townSeenBy(person: Person, { documents, tokenFor }: Visit = {}) {
  const project = newProject();
  return { stored: await buildTown(project, documents), db: await clientOf(person, project, { tokenFor }) };
}

/** Gives the result, or nothing when it was refused. */
type Attempt = (db: Firestore, me: Person) => Promise<{ result: unknown } | undefined>;

const sharedProject = newProject();
let sharedClients: Promise<Firestore[]> | undefined;

/** The emulator takes a second over each new project and client. So there everybody stays, and the town is rebuilt after a write. */
async function triedInTurn(attempt: Attempt, documents: Documents) {
  const clients = await (sharedClients ??= Promise.all(everybody.map(person => clientOf(person, sharedProject, { lasting: true }))));
  const outcomes = [];
  let isFresh = false;
  for (const [at, person] of everybody.entries()) {
    if (!isFresh) {
      emptyEmulated(sharedProject);
      await buildTown(sharedProject, documents);
    }
    const outcome = await attempt(clients[at], person);
    isFresh = !outcome || outcome.result instanceof DocumentSnapshot || outcome.result instanceof QuerySnapshot;
    outcomes.push(outcome);
  }
  return outcomes;
}

/** Everybody's outcome, each in a fresh town. */
export const triedByEverybody = (attempt: Attempt, documents: Documents) =>
  emulatorAddress
    ? triedInTurn(attempt, documents)
    : Promise.all(everybody.map(async person => attempt((await townSeenBy(person, { documents })).db, person)));
