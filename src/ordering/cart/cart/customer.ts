import { inject } from '@angular/core';
import { KeptCart } from '#app';
import { emailError } from '#records';
import type { Visit } from './visit';

/** Who orders, and where the receipt goes. What is typed goes over what the account says. */
export class Customer {
  private readonly kept = inject(KeptCart);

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

  constructor(private readonly visit: Visit) {}

  get name(): string | undefined {
    return this.kept.form.name ?? this.visit.gv.user?.name ?? undefined;
  }
  set name(name: string | undefined) {
    this.kept.type({ name });
  }

  get contact(): string | undefined {
    return this.kept.form.contact ?? this.visit.gv.user?.contact ?? undefined;
  }
  set contact(contact: string | undefined) {
    this.kept.type({ contact });
  }

  /** The account's number, which only staff may change for an order. One that was typed before the sign-in is the guest's own choice. */
  get hasKnownContact() {
    const { gv, isStaff } = this.visit;
    return !!gv.user?.contact && !isStaff && this.kept.form.contact === undefined;
  }

  get email(): string | undefined {
    return this.kept.form.email;
  }
  set email(email: string | undefined) {
    this.kept.type({ email });
  }

  get typoQuestion() {
    return this.visit.terms.typoQuestion;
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
