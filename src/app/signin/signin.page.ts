/*
 * Takes a person from a mobile number through an SMS code to a signed-in account, and asks for
 * name and e-mail if the profile lacks them. The field state picks the step on show: signin()
 * sends the code, confirm() exchanges it for a uid, and checkexistinguser() waits for the session
 * to report that user, then closes or starts the profile step. Restaurants branch off to an e-mail
 * and password form. Timers and pending steps are kept by name in held, so a step can be dropped
 * when the person moves on. The two processing flags have to be reset on each way out, or the
 * buttons stay blocked.
 */
import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import type { IonInput } from '@ionic/angular/ion-input';
import { NavController } from '@ionic/angular/nav-controller';
import { Database, DeviceStorage, environment, errorCode, Held, Shell, SignIn } from '#platform';
import { dialNumber, userPath, type UserProfile } from '#records';
import { isAccountEmail, type NameFault, nameFault, nameWarnings } from '#records/identity';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { filter, firstValueFrom, of, timeout } from 'rxjs';
import { deviceKeys } from '../device-keys';
import { GlobalVarService } from '../global-var.service';
import { AuthDataService } from '../session/auth-data.service';
import type { SessionUser } from '../session/session-user';
import { canReceiveCode, failureText, withCountryCode } from './checks';
import type { SigninType } from './opening';

/**
 * The order matters: offersRestaurant compares with <=, so number and code have to stay below the
 * later steps.
 */
export const SigninState = { number: 0, code: 1, profile: 2, verified: 3, restaurant: 5 } as const;
export type SigninState = (typeof SigninState)[keyof typeof SigninState];

const TITLES = { '': 'Sign in or Register', driver: 'Become a Driver', shop: 'Register My Restaurant' };
const RESEND_SECONDS = 30;
/** About as long as the message takes, so that the code field does not come up before there is a code. */
const MESSAGE_UNDER_WAY_MS = 2000;
/**
 * After this long the code field is shown even though the send has not answered yet.
 */
const SEND_PATIENCE_MS = 7000;
/**
 * The longest wait for the session to report the person whom the code signed in.
 */
const USER_PATIENCE_MS = 10_500;

/** Signs in by mobile number and SMS code, or a restaurant by e-mail, and completes a new person's profile. */
@Component({ selector: 'app-signin', imports: [UiModule], templateUrl: './signin.page.html', styleUrl: './signin.page.scss' })
export class SigninPage implements OnInit {
  declare readonly opensWith: Inputs<SigninPage, never, 'signintype' | 'name' | 'contact'>;
  declare readonly closesWith: { status: 'confirmed' };

  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly signIn = inject(SignIn);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  signintype?: SigninType;
  name?: string | null = '';
  contact?: string | null = '+61';

  state: SigninState = SigninState.number;
  isContactOkay = false;
  /** A code has been sent, so the number is locked. */
  disableContact = false;
  /** A send, an e-mail sign-in or a save is under way. */
  processing = false;
  /** A code is being checked. */
  processing2 = false;
  /** Seconds until "Resend" may be used. */
  resendTimer = RESEND_SECONDS;
  code = '';
  accounttype: NonNullable<UserProfile['accounttype']> = 'Personal';
  email = '';
  pwd = '';
  wrongName: NameFault | false = false;
  wrongEmail = false;
  readonly capa_android = this.shell.platform === 'android';

  readonly states = SigninState;
  readonly nameWarnings = nameWarnings;

  /**
   * Comes from the finished send or from the retrieved callback. Without it confirm() cannot check
   * anything.
   */
  private verificationId?: string;
  /** Whom the code has signed in. A code works only once. */
  private uid?: string;

  /** The field to type in next gets the focus as it appears, unless the person was quicker. */
  @ViewChild('firstField') set firstField(field: IonInput | undefined) {
    // If an input already has the focus after 100 ms, it keeps it.
    if (field) this.held.after('focus', 100, () => document.activeElement instanceof HTMLInputElement || void field.setFocus());
  }

  get title() {
    return TITLES[this.signintype || ''];
  }

  get offersRestaurant() {
    return !this.signintype && this.state <= SigninState.code;
  }

  /**
   * The countdown alone is not enough: disableContact is set only once a send has succeeded, so a
   * failed or slow one offers no resend.
   */
  get mayResend() {
    return this.disableContact && !this.processing && !this.processing2 && this.resendTimer <= 0;
  }

  get mayVerify() {
    return this.code.length === 6 && !this.processing;
  }

  /**
   * The e-mail is optional. A fault found earlier stops counting once the field is emptied.
   */
  get maySubmit() {
    return !!this.name && !this.wrongName && !(this.email && this.wrongEmail);
  }

  ngOnInit() {
    // The opener may pass null or an empty text, which would replace the default of the field.
    this.contact ||= '+61';
    this.contactverify();
    // The number last used arrives later and takes the place of the one shown, including one that
    // the opener passed.
    void this.storage.get(deviceKeys.last_signin_number).then(last => last && this.contactverify(last));
  }

  /** Gives back what the field is to show. */
  contactverify(typed = this.contact) {
    this.contact = withCountryCode(typed ?? '');
    this.isContactOkay = canReceiveCode(this.contact);
    return this.contact;
  }

  async signin() {
    if (this.processing || !this.isContactOkay) return;
    this.processing = true;
    // Starts with the request, so the 30 seconds include the time that sending takes.
    this.countDown();
    this.storage.save(deviceKeys.last_signin_number, this.contact);
    this.held.after('slow send', SEND_PATIENCE_MS, () => this.endSending(SigninState.code));
    try {
      const sending = this.signIn.sendCode({
        number: dialNumber(this.contact),
        checkElement: 'recaptcha-container',
        // Called when the code arrives without being typed. The id and the code have to be set
        // first, because confirm() reads both.
        retrieved: (verificationId, code) => {
          Object.assign(this, { verificationId, code });
          void this.confirm();
        },
      });
      this.verificationId = await this.held.latest('send', sending);
      // A new code needs a new check. With the old uid in place, confirm() would skip it.
      this.uid = undefined;
      await this.held.wait('message', MESSAGE_UNDER_WAY_MS);
      this.disableContact = true;
      this.endSending(SigninState.code);
    } catch (error) {
      this.disableContact = false;
      // Also releases the 'slow send' timer, which would otherwise switch to the code step after
      // the failure.
      this.endSending(SigninState.number);
      this.alert('Contact failed', failureText(error));
    }
  }

  async confirm() {
    if (this.processing2) return;
    // Reachable because the slow send timer shows the code field after 7 seconds, possibly before
    // there is an id.
    if (!this.verificationId) return this.alert('Verification failed', 'The code is still being sent. Please wait a moment and retry');
    this.processing2 = true;
    try {
      // A uid from an earlier try is kept. If the code was accepted but the account did not load
      // in time, a retry goes straight to waiting for the account and does not spend the code
      // again.
      this.uid ??= await this.held.latest('check', this.signIn.withCode(this.verificationId, this.code));
    } catch (error) {
      this.processing2 = false;
      if (this.shell.native) this.code = '';
      return this.alert('Verification failed', this.shell.native ? failureText(error) : codeFailureText(error));
    }
    // processing2 stays true across this call. checkexistinguser() resets it, unless the page
    // closes first.
    await this.checkexistinguser();
  }

  /**
   * Waits for the session to catch up with the code, then decides between closing and completing
   * the profile.
   */
  async checkexistinguser() {
    const signedIn = this.authdata.user$.pipe(
      filter(user => !!user && user.uid === this.uid),
      timeout({ first: USER_PATIENCE_MS, with: () => of(null) }),
    );
    const user = await this.held.latest('user', firstValueFrom(signedIn));
    // Both fields are needed. A person with a name but no account type still goes through the
    // profile step.
    if (user?.accounttype && user.name) return this.closewithconfirm();
    this.processing2 = false;
    if (user) await this.startProfile(user);
    else this.alert('Verification failed', 'Your account could not be loaded. Please check your network and retry');
  }

  /** An empty value changes nothing. */
  validField(field: 'name' | 'email', value: string | null | undefined) {
    if (!value) return;
    if (field === 'name') this.wrongName = nameFault(value);
    else this.wrongEmail = !isAccountEmail(value);
  }

  validFieldSoon(field: 'name' | 'email') {
    // Reads the field when the 150 ms are over, not when called, so it judges the latest text.
    this.held.after(field, 150, () => this.validField(field, this[field]));
  }

  async updateuserinfo() {
    // Checked again here, since the delayed check may not have run for the last keystrokes.
    this.validField('name', this.name);
    this.validField('email', this.email);
    if (this.processing || !this.maySubmit) return;
    if (!(await this.saveProfile({ email: this.email || null, name: this.name! }))) return;
    // Without a signintype the page stays open in this state; otherwise it closes at once.
    this.state = SigninState.verified;
    if (this.signintype) await this.closewithconfirm();
    if (this.signintype === 'driver') await this.nav.navigateForward('/signdriver');
  }

  showRestaurant() {
    // Lets go of a send still under way, whose later steps would set the state back to the code or
    // the number.
    this.held.release('send', 'slow send', 'message');
    this.processing = false;
    this.state = SigninState.restaurant;
  }

  async shopsignin() {
    if (this.processing || !this.email || !this.pwd) return;
    this.processing = true;
    try {
      await this.held.latest('check', this.signIn.withPassword(this.email.trim(), this.pwd));
      // Closes without a result, so the opener does not get 'confirmed' as it does after a code.
      await this.close();
    } catch (error) {
      this.alert('Sign in failed', failureText(error));
    }
    this.processing = false;
  }

  openPolicy(terms = false) {
    this.gv.openWindow(environment.policyAddress + (terms ? '?tgt=tc' : ''));
  }

  closewithconfirm() {
    return this.close({ status: 'confirmed' });
  }

  /** As the page of its own address it has no opener, and goes home. */
  async close(result?: SigninPage['closesWith']) {
    // Pending timers and waits are dropped first, so none of them acts on a page that is being
    // left.
    this.held.releaseAll();
    await this.dialogs.leave(this, '/home', result);
  }

  private countDown() {
    this.resendTimer = RESEND_SECONDS;
    // Counts from 30 to 0 and then releases itself: at 1 the decrement gives 0, the comparison
    // fails and the right-hand side runs.
    this.held.every('countdown', 1000, () => --this.resendTimer > 0 || this.held.release('countdown'));
  }

  private endSending(state: SigninState) {
    this.held.release('slow send');
    this.processing = false;
    this.state = state;
  }

  private async startProfile(user: SessionUser) {
    this.held.release('send', 'slow send', 'message', 'countdown');
    this.processing = false;
    // What the account already holds wins over what the opener passed or the person typed.
    this.name = user.name || this.name;
    this.email = user.email || this.email;
    // Drivers are filed as Personal and restaurants as Business. Without a signintype the
    // account's own type stays, or Personal if it has none.
    this.accounttype = { driver: 'Personal' as const, shop: 'Business' as const, '': user.accounttype ?? 'Personal' }[
      this.signintype || ''
    ];
    this.validField('name', this.name);
    this.state = SigninState.profile;

    const shop = this.gv.shoptemp?.data;
    if (this.signintype) this.gv.homeShowCont = this.signintype === 'driver' ? 'driver' : 'business';
    // A restaurant whose name was entered before needs no form. If the save fails, the profile
    // step set above stays open for another try.
    if (this.signintype === 'shop' && shop?.name) {
      if (await this.saveProfile({ email: shop.email || null, name: shop.name })) await this.closewithconfirm();
    } else if (!this.signintype) {
      // What the opener already knew is kept even if the form is never submitted.
      const known = { accounttype: this.accounttype, name: this.name || undefined, email: this.email || undefined };
      await this.db.update(userPath(this.uid!), known).catch(error => console.warn('The profile waits for "Submit".', error));
    }
  }

  /**
   * Reports a failure to the person and returns false instead of throwing, so callers can simply
   * stay on the form.
   */
  private async saveProfile(profile: Pick<UserProfile, 'name' | 'email'>): Promise<boolean> {
    this.processing = true;
    try {
      await this.db.update(userPath(this.uid!), { accounttype: this.accounttype, ...profile });
      return true;
    } catch (error) {
      tellFailure(this.messages, 'Your details could not be saved.', error);
      return false;
    } finally {
      this.processing = false;
    }
  }

  private alert(subHeader: string, message: string) {
    // Not awaited, so the caller finishes its own clean-up while the alert is still open.
    void this.messages.alert({ subHeader, message, buttons: ['Ok'] });
  }
}

const codeFailureText = (error: unknown) =>
  errorCode(error) === 'auth/invalid-verification-code'
    ? 'Wrong verification code entered. Please check and retry'
    : 'Something went wrong. Please check and retry';
