import { randomBytes } from 'node:crypto';
import type { Statement } from 'libsql';
import { isEmailAddress } from '#records';
import type { Disk } from '../disk';
import { hashPassword } from './passwords';
import { PhoneCodes } from './phone-codes';
import { refusal } from './refusal';
import { Signer } from './tokens';

export interface Account {
  uid: string;
  email?: string;
  phone?: string;
  passwordHash?: string;
  /** Milliseconds. */
  createdAt: number;
  /** Those on which it has signed in, by the name that each got here. The latest last. */
  devices?: string[];
  /** Sign-ins up to then have ended. In seconds. */
  signedOutAt?: number;
}

interface NewAccount {
  uid?: string;
  email?: string;
  password?: string;
  phone?: string;
  /** In place of the password: to work it out for many accounts with the same one would take long. */
  passwordHash?: string;
}

/** One sign-in on one device. Its refresh token is this, signed. */
export interface SignIn {
  project: string;
  uid: string;
  provider: 'password' | 'phone';
  /** Seconds, as all times in tokens. */
  since: number;
}

type IdClaims = Record<string, unknown> & { sub: string; aud: string; exp: number };

/** A shop's tills may all be signed in with one account. */
const MOST_DEVICES = 50;

export const TOKEN_SECONDS = 3600;
export const inSeconds = (ms: number) => Math.floor(ms / 1000);

async function hashNew(password: string) {
  if (password.length < 6) throw refusal('WEAK_PASSWORD', 'Password should be at least 6 characters');
  return hashPassword(password);
}

export function checkPhoneNumber(phone: string) {
  if (!/^\+[1-9]\d{6,14}$/.test(phone)) throw refusal('INVALID_PHONE_NUMBER', 'Invalid format.');
}

/** The people who can sign in, and their tokens. The signing key is on disk too, so a restart signs nobody out. */
export class Accounts {
  readonly phoneCodes: PhoneCodes;
  readonly refreshTokens: Signer<SignIn>;
  private readonly idTokens: Signer<IdClaims>;
  /** Each request asks for its caller. */
  private readonly searches: Record<'uid' | 'email' | 'phone', Statement>;

  constructor(private readonly disk: Disk) {
    disk.exec(`
      CREATE TABLE IF NOT EXISTS secret (name TEXT PRIMARY KEY, value TEXT NOT NULL);
      CREATE TABLE IF NOT EXISTS account (project TEXT, uid TEXT, email TEXT, phone TEXT, record TEXT NOT NULL,
        PRIMARY KEY (project, uid), UNIQUE (project, email), UNIQUE (project, phone))`);
    disk.prepare(`INSERT OR IGNORE INTO secret VALUES ('signing', ?)`).run([randomBytes(32).toString('hex')]);
    const { value: key } = disk.prepare(`SELECT value FROM secret WHERE name = 'signing'`).get() as { value: string };
    const searchBy = (column: string) => disk.prepare(`SELECT record FROM account WHERE project = ? AND ${column} = ?`);
    this.searches = { uid: searchBy('uid'), email: searchBy('email'), phone: searchBy('phone') };
    this.phoneCodes = new PhoneCodes(disk);
    this.idTokens = new Signer(key, 'id');
    this.refreshTokens = new Signer(key, 'refresh');
  }

  async create(
    project: string,
    { uid = randomBytes(14).toString('hex'), email, password, phone, passwordHash }: NewAccount,
  ): Promise<Account> {
    email = email?.toLowerCase();
    if (email !== undefined && !isEmailAddress(email)) throw refusal('INVALID_EMAIL');
    if (phone !== undefined) checkPhoneNumber(phone);
    if (password !== undefined) passwordHash = await hashNew(password);

    // Nothing waits between these checks and the insert, so two requests cannot both pass them.
    if (this.find(project, 'uid', uid)) throw refusal('DUPLICATE_LOCAL_ID');
    if (email && this.find(project, 'email', email)) throw refusal('EMAIL_EXISTS');
    if (phone && this.find(project, 'phone', phone)) throw refusal('PHONE_NUMBER_EXISTS');
    const account = { uid, email, phone, passwordHash, createdAt: Date.now() };
    this.disk
      .prepare('INSERT INTO account VALUES (?, ?, ?, ?, ?)')
      .run([project, uid, email ?? null, phone ?? null, JSON.stringify(account)]);
    return account;
  }

  find(project: string, by: 'uid' | 'email' | 'phone', value: string): Account | undefined {
    const row = this.searches[by].get([project, value]);
    return row ? (JSON.parse((row as { record: string }).record) as Account) : undefined;
  }

  /** Whoever guesses at passwords there must not keep the account's owner from signing in on a device that is known. */
  remember(project: string, uid: string, device: string) {
    const account = this.find(project, 'uid', uid);
    if (!account || account.devices?.includes(device)) return;
    this.store(project, { ...account, devices: [...(account.devices ?? []), device].slice(-MOST_DEVICES) });
  }

  /** Ends all sign-ins, as when a device is stolen. None of their tokens holds any longer. */
  signOut(project: string, account: Account) {
    this.store(project, { ...account, devices: [], signedOutAt: inSeconds(Date.now()) });
  }

  async setPassword(project: string, { uid }: Account, password: string) {
    const passwordHash = await hashNew(password);
    // Meanwhile it may have signed in somewhere.
    this.store(project, { ...this.find(project, 'uid', uid)!, passwordHash });
  }

  private store(project: string, account: Account) {
    this.disk.prepare('UPDATE account SET record = ? WHERE project = ? AND uid = ?').run([JSON.stringify(account), project, account.uid]);
  }

  /** The codes that were "sent" to phones and can still be used, oldest first. */
  codes(project: string) {
    return this.phoneCodes.valid(project);
  }

  /** What a person's requests carry as bearer token. */
  idToken(project: string, uid: string, { provider = 'password', now = Date.now(), since = inSeconds(now) }: TokenOptions = {}): string {
    const { email, phone } = this.find(project, 'uid', uid) ?? {};
    return this.idTokens.sign({
      iss: `https://securetoken.google.com/${project}`,
      aud: project,
      sub: uid,
      user_id: uid,
      auth_time: since,
      iat: inSeconds(now),
      exp: inSeconds(now) + TOKEN_SECONDS,
      ...(email && { email, email_verified: false }),
      phone_number: phone,
      firebase: { sign_in_provider: provider, identities: { email: email && [email], phone: phone && [phone] } },
    });
  }

  /** The claims of a token that is genuine, of this project, not expired and not signed out. */
  verify(project: string, idToken: string): IdClaims | undefined {
    const claims = this.idTokens.read(idToken);
    if (claims?.aud !== project || claims.exp <= inSeconds(Date.now())) return undefined;
    const { signedOutAt = -1 } = this.find(project, 'uid', claims.sub) ?? {};
    return Number(claims['auth_time']) > signedOutAt ? claims : undefined;
  }
}

interface TokenOptions extends Partial<Pick<SignIn, 'provider' | 'since'>> {
  now?: number;
}
