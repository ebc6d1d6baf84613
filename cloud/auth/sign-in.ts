import type { Input } from '../input';
import type { Allowance } from '../functions/function';
import type { Limits } from '../limits';
import { Lines } from '../lines';
import { type Account, type Accounts, checkPhoneNumber, inSeconds, type SignIn, TOKEN_SECONDS } from './accounts';
import { passwordMatches } from './passwords';
import { refusal } from './refusal';

/** Wrong passwords for one account, or codes to one phone, that one address asks for. */
const TRIES: Allowance = { times: 10, minutes: 5 };
/**
 * The same from all addresses together where the account has never been: many machines guess no faster than a few. Both are more than one
 * address has in a day, or a single enemy could keep somebody from new places.
 */
const TRIES_OF_STRANGERS: Allowance = { times: 110, minutes: 60 };
const TRIES_OF_STRANGERS_IN_A_DAY: Allowance = { times: 130, minutes: 24 * 60, thenHourly: 1 };
/** `TRIES` for a whole day: a code has only a million values and five guesses, and a machine does not sleep. */
const TRIES_IN_A_DAY: Allowance = { times: 75, minutes: 24 * 60, thenHourly: 1 };
/**
 * Of one address, for all accounts that have never been there. It must not be for a day: a café's guests share theirs, and whoever uses this
 * up keeps the others from signing in for the first time.
 */
const TRIES_OF_ADDRESS: Allowance = { times: 50, minutes: 60 };
const NEW_ACCOUNTS_OF_ADDRESS: Allowance = { times: 100, minutes: 60 };
const LONGEST_TOKEN = 4096;

const comparisons = new Lines();

/** The sign-in calls of the SDK, for one project. */
export class SignInCalls {
  constructor(
    private readonly accounts: Accounts,
    private readonly limits: Limits,
    private readonly project: string,
    private readonly address: string,
    private readonly device: string,
  ) {}

  async signUp(input: Input) {
    // The access rules take a signed-in person for a known one, so there are no anonymous accounts.
    if (!input.has('email') || input.has('idToken')) throw refusal('OPERATION_NOT_ALLOWED');
    this.spend({ [`accounts/${this.address}`]: NEW_ACCOUNTS_OF_ADDRESS });
    return this.admit(await this.accounts.create(this.project, credentials(input)), 'password');
  }

  async signInWithPassword(input: Input) {
    const { email, password } = credentials(input);
    const account = this.accounts.find(this.project, 'email', email);
    // Counted before the slow comparison, or guesses sent side by side would all get through.
    const counts = this.countsOf(`password/${email}`, account);
    this.spend(counts);
    if (!(await this.inTurn(email, () => passwordMatches(password, account?.passwordHash))) || !account)
      throw refusal('INVALID_LOGIN_CREDENTIALS');
    this.giveBack(counts);
    return this.admit(account, 'password');
  }

  sendVerificationCode(input: Input) {
    const phone = (input.optionalText('phoneNumber') ?? '').replace(/[ ()-]/g, '');
    checkPhoneNumber(phone);
    this.spend(this.countsOf(`code/${phone}`, this.accounts.find(this.project, 'phone', phone)));
    return { sessionInfo: this.accounts.phoneCodes.send(this.project, phone) };
  }

  async signInWithPhoneNumber(input: Input) {
    if (input.has('idToken')) throw refusal('OPERATION_NOT_ALLOWED');
    const phone = this.accounts.phoneCodes.redeem(this.project, input.text('sessionInfo'), input.optionalText('code') ?? '');
    const known = this.accounts.find(this.project, 'phone', phone);
    this.giveBack(this.countsOf(`code/${phone}`, known));
    return { ...this.admit(known ?? (await this.accounts.create(this.project, { phone })), 'phone'), isNewUser: !known };
  }

  lookup(input: Input) {
    const claims = this.accounts.verify(this.project, input.text('idToken', LONGEST_TOKEN));
    const account = claims && this.accounts.find(this.project, 'uid', claims.sub);
    if (!account) throw refusal('INVALID_ID_TOKEN');
    const { uid, email, phone, createdAt } = account;
    const providerUserInfo = [
      ...(email ? [{ providerId: 'password', rawId: email, email }] : []),
      ...(phone ? [{ providerId: 'phone', rawId: phone, phoneNumber: phone }] : []),
    ];
    return { users: [{ localId: uid, email, emailVerified: false, phoneNumber: phone, createdAt: String(createdAt), providerUserInfo }] };
  }

  refresh(input: Input) {
    const refreshToken = input.text('refresh_token', LONGEST_TOKEN);
    const signIn = this.accounts.refreshTokens.read(refreshToken);
    const account = signIn?.project === this.project && this.accounts.find(this.project, 'uid', signIn.uid);
    // This word makes the SDK sign out, which a device should do also when the cloud's data were replaced.
    if (!account || signIn.since <= (account.signedOutAt ?? -1)) throw refusal('TOKEN_EXPIRED');
    this.accounts.remember(this.project, signIn.uid, 'devices', this.device);
    const idToken = this.accounts.idToken(this.project, signIn.uid, signIn);
    return {
      access_token: idToken,
      id_token: idToken,
      refresh_token: refreshToken,
      expires_in: String(TOKEN_SECONDS),
      token_type: 'Bearer',
      user_id: signIn.uid,
      project_id: this.project,
    };
  }

  private admit(account: Account, provider: SignIn['provider']) {
    const { uid, email, phone } = account;
    this.accounts.remember(this.project, uid, 'addresses', this.address);
    this.accounts.remember(this.project, uid, 'devices', this.device);
    const signIn = { project: this.project, uid, provider, since: inSeconds(Date.now()) };
    return {
      localId: uid,
      email,
      phoneNumber: phone,
      idToken: this.accounts.idToken(this.project, uid, signIn),
      refreshToken: this.accounts.refreshTokens.sign(signIn),
      expiresIn: String(TOKEN_SECONDS),
    };
  }

  /**
   * A comparison takes a thread of those that also read the app's files, so an address has one at a time, or one machine with some
   * accounts could keep all of them. Each account stands there once, so that a café's staff wait for no endless line of a guest's.
   */
  private inTurn<Result>(email: string, compare: () => Promise<Result>) {
    return comparisons.join(`${this.address} ${email}`, () => comparisons.join(this.address, compare));
  }

  private countsOf(what: string, account: Account | undefined): Record<string, Allowance> {
    // A device that has signed in before has tries of its own. Else a guest could use up those of the owner, who has the same address in his café.
    const isKnownDevice = !!account?.devices?.includes(this.device);
    const place = isKnownDevice ? this.device : this.address;
    const isStranger = !isKnownDevice && !account?.addresses?.includes(this.address);
    return {
      // In front: an account's name may end like an address, and others' tries at such a name would count as those of its place.
      [`${place}/${what}`]: TRIES,
      ...(isStranger && { [`tries/${this.address}`]: TRIES_OF_ADDRESS, [what]: TRIES_OF_STRANGERS }),
      // Last, so that a day is not used up by what the others refuse.
      [`day/${place}/${what}`]: TRIES_IN_A_DAY,
      ...(isStranger && { [`day/${what}`]: TRIES_OF_STRANGERS_IN_A_DAY }),
    };
  }

  private spend(counts: Record<string, Allowance>) {
    try {
      for (const [what, allowance] of Object.entries(counts)) this.limits.spend(this.keyOf(what), allowance);
    } catch {
      throw refusal('TOO_MANY_ATTEMPTS_TRY_LATER');
    }
  }

  private giveBack(counts: Record<string, Allowance>) {
    for (const what of Object.keys(counts)) this.limits.giveBack(this.keyOf(what));
  }

  private keyOf(what: string) {
    return `sign-in/${this.project}/${what}`;
  }
}

function credentials(input: Input) {
  if (!input.has('email')) throw refusal('INVALID_EMAIL');
  if (!input.has('password')) throw refusal('MISSING_PASSWORD');
  return { email: input.text('email', 254).toLowerCase(), password: input.text('password') };
}
