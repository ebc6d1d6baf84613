/*
 * Takes a person out of the app in one of two ways. A plain sign-out first looks for a driver on
 * duty and asks for confirmation. A withdrawal goes through two dialogs, files an enquiry, shows
 * thanks and then signs out by itself, without those two steps. Both end in the same call to the
 * auth service.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService, type SessionUser } from '#app';
import { Database, pause, serverTime, unlessSilent } from '#platform';
import { driverPath } from '#records';
import { enquiriesPath } from '#records/account';
import { type Messages, tellFailure, tellIfQueued } from '#ui';

const REASONS = {
  neveruse: 'Never use any services',
  resignin: 'I will sign-in again when I want to use',
  misunderstanding: "I can't find the purpose I want.",
  badux: 'Bad application experience',
  noreason: 'No reason',
};

type Reason = keyof typeof REASONS;

const CONTACT = 'Contact Servora';
/** Long enough to read the thanks. */
const SIGN_OUT_AFTER_MS = 1500;

/** Signs out, or asks to be removed from Servora. */
export class Leaving {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly nav = inject(NavController);

  /** From the tap on "Sign Out" on. A line that does not answer takes some seconds. */
  isLeaving = false;

  /**
   * The name comes as a function because it is read when the request is written, not when this
   * object is made. The fields above call inject, so an instance has to be created within an
   * injection context.
   */
  constructor(
    private readonly messages: Messages,
    private readonly nameOfPerson: () => string,
  ) {}

  async signout() {
    if (this.isLeaving) return;
    // Set before the first await, so a second tap during the driver lookup returns at once instead
    // of opening a second dialog. The finally clears it after a refusal or an error too, so
    // signing out can be tried again.
    this.isLeaving = true;
    await this.askAndSignOut().finally(() => (this.isLeaving = false));
  }

  private async askAndSignOut() {
    const { gv, db, messages } = this;
    // A record that cannot be read must not keep anybody signed in.
    const driver = gv.user && !db.offline && (await unlessSilent(db.current(driverPath(gv.user.uid)).catch(() => undefined)));
    if (driver && driver.ondrive) return void messages.toast('Please turn off driving state before sign out.');
    if (await messages.confirm({ header: 'Sign Out?', message: 'You can simply resign-in by your number', ok: 'Sign Out' }))
      await this.authdata.signout();
  }

  async memberWithdrawal() {
    const answer = await this.messages.alert({
      header: 'Withdraw member',
      subHeader: 'Are you sure you want to withdraw Servora member?',
      buttons: ['Cancel', CONTACT, 'Process withdrawal'],
    });
    // A falsy answer ends the matter; one other than CONTACT leads on to the reasons.
    if (answer) await (answer === CONTACT ? this.nav.navigateRoot('/contact') : this.beforeyougo());
  }

  async beforeyougo() {
    const answer = await this.messages.chooseManyAnd({
      header: 'Before you leave',
      message: 'Please let us know why you want to withdraw',
      options: Object.entries(REASONS).map(([value, label]) => ({ label, value: value as Reason })),
      buttons: ['Cancel', CONTACT, 'Confirm'],
    });
    if (answer) await (answer.button === CONTACT ? this.nav.navigateRoot('/contact') : this.withdrawalfunc(answer.chosen));
  }

  /** Nothing is removed here: the request waits among the enquiries. */
  async withdrawalfunc(reasons: Reason[]) {
    const { messages } = this;
    const { user } = this.gv;
    if (!user) return;
    const request = { uid: user.uid, title: `Member Withdrawal Request [${this.nameOfPerson()}]`, content: withdrawalText(user, reasons) };
    try {
      const { outcome } = await this.db.add(enquiriesPath, { ...request, contact: user.contact ?? null, createdDate: serverTime() });
      // A sign-out would hold back a request that still waits on the device.
      if (outcome === 'queued') return tellIfQueued(messages, outcome);
    } catch (error) {
      return tellFailure(messages, 'The request was not sent.', error);
    }
    // Not awaited: the pause below starts while the thanks are on screen, and the sign-out does
    // not depend on a tap.
    void messages.alert({
      header: 'Thank you',
      subHeader: "We're expecting to see you again soon.",
      message: 'The withdrawal process may take about \n5 business days to check the pending payment.',
      buttons: ['Confirm'],
    });
    await pause(SIGN_OUT_AFTER_MS);
    await this.authdata.signout();
  }
}

function withdrawalText({ shopkey, shopname, shopowner, shoplist }: SessionUser, ticked: Reason[]) {
  // Filtering the table's keys, not the ticks, gives a fixed order however the boxes were ticked.
  // 'noreason' thus comes last, which is why its line needs no line break.
  const reasons = (Object.keys(REASONS) as Reason[]).filter(reason => ticked.includes(reason));
  const lines = [
    shopkey && shopname && `shopname: ${shopname}\n`,
    shopkey && shopowner && `shopowner: ${shopowner}\n`,
    shoplist?.length && `shoplist: ${shoplist.length}\n`,
    reasons.length && 'Reason\n',
    ...reasons.map(reason => `- ${REASONS[reason]}${reason === 'noreason' ? '' : '\n'}`),
  ];
  // Drops the undefined, empty and 0 entries left by the conditions above, so an empty shop list
  // adds no line.
  return lines.filter(Boolean).join('');
}
