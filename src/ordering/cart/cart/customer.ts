import { emailError } from '#records';
import type { CartTerms } from './cart-terms';

export type Contact = Pick<Customer, 'name' | 'contact' | 'email'>;

/** Who orders, and where the receipt goes. */
export class Customer {
  name?: string;
  contact?: string;
  email?: string;
  /** The number that a table's guest gave when they scanned its code. */
  guestCustomerInfo = '';

  /** True for a text that is no address; the fragment, when it looks like a typo. */
  emailError: boolean | string = false;
  emailConfirmed = false;
  warningCustomerDetail = false;
  warningEmailField = false;

  /** The form's section for name and number, while it shows. */
  customerDetail?: HTMLElement;
  /** The same for the receipt's e-mail address. */
  receiptEmail?: HTMLElement;

  constructor(readonly typoQuestion: CartTerms['typoQuestion']) {}

  /** What was typed before goes over what the account says. */
  takeUp({ name = this.name, contact = this.contact, email = this.email }: Contact) {
    Object.assign(this, { name, contact, email });
    this.emailValidation();
  }

  emailValidation() {
    this.emailError = emailError(this.email);
    if (this.emailError) this.emailConfirmed = false;
    else if (this.email) this.warningEmailField = false;
  }

  confirmWrongEmail() {
    this.emailConfirmed = true;
    this.emailError = this.warningEmailField = false;
  }

  /** Why a payment stopped at the e-mail field. */
  get emailWarning(): string {
    if (!this.email?.trim() || !this.emailError) return 'Please enter your email address.';
    return this.emailError === true ? 'Please check your email address.' : 'Please confirm your email address, then pay again.';
  }

  highlightCustomerDetail() {
    this.warningCustomerDetail = true;
    this.customerDetail?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  highlightEmailField() {
    this.warningEmailField = true;
    this.receiptEmail?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }
}
