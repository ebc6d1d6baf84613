import { Component, inject } from '@angular/core';
import { failureText } from '#app/signin';
import { Database, serverTime, SignIn } from '#platform';
import { slugOf, userPath } from '#records';
import { Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';

/** Makes the account of a business, or signs in to one. It goes, with what was typed, as soon as somebody is signed in. */
@Component({
  selector: 'app-sign-up',
  imports: [UiModule],
  templateUrl: './sign-up.component.html',
  styleUrl: './sign-up.scss',
})
export class SignUpComponent {
  /** 0 is "Register Shop", 1 "Existing Shop". */
  regtype: 0 | 1 = 0;
  shopname = '';
  name = '';
  email = '';
  pwd = '';
  pwdconfirm = '';
  errmsg = '';
  errsigninmsg = '';
  processing = false;

  private readonly accounts = inject(SignIn);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  get isComplete() {
    return !!(this.email.trim() && this.pwd) && (this.regtype === 1 || (!!this.name.trim() && this.pwd === this.pwdconfirm));
  }

  async submit() {
    if (!this.isComplete || this.processing) return;
    this.processing = true;
    await (this.regtype === 1 ? this.signin() : this.register());
    this.processing = false;
  }

  private async register() {
    const { shopname, name } = this;
    const email = this.email.trim();
    const account = await this.accounts.createAccount(email, this.pwd).catch(error => void (this.errmsg = failureText(error)));
    if (!account) return;
    const path = userPath(account.uid);
    try {
      // Somebody who has long been here stays as they are.
      if (!account.isNew && (await this.db.get(path))?.name) return;
      // The session makes the same document at the same moment, unless it finds this one.
      const profile = { email, shopname, name, nickname: name, nicknamelower: slugOf(name), createdDate: serverTime() };
      await this.db.merge(path, { ...profile, accounttype: 'Business' });
    } catch (error) {
      tellFailure(this.messages, 'Your name was not saved.', error);
    }
  }

  private async signin() {
    await this.accounts.withPassword(this.email.trim(), this.pwd).catch(error => (this.errsigninmsg = failureText(error)));
  }
}
