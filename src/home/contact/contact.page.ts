/*
 * Takes an enquiry from a visitor and lets the two inboxes be read, ticked and cleared. Sending
 * runs from `submit`, which asks about a missing contact, to `send`, which checks the allowance,
 * stores the enquiry and then uses up part of the allowance. `sending` and `mustWait` describe the
 * form's state, and `followAllowance` has to run after each change of the allowance to keep the
 * latter true to it. The lists are separate `Inbox` objects, and `listTab` decides which one
 * `inbox` returns.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { push, send } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, environment, Held, serverTime } from '#platform';
import { docIn, toDate } from '#records';
import { enquiriesPath, type Enquiry, wishstoresPath } from '#records/account';
import { askOnce, Messages, rich, tellFailure, tellIfQueued, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { Inbox } from './inbox';

useIcons({ push, send });

/** Where anybody reaches the platform's operators, and where its administrators read what was sent. */
@Component({
  selector: 'app-contact',
  imports: [UiModule, IonMenuButton],
  templateUrl: './contact.page.html',
  styleUrl: './contact.page.scss',
})
export class ContactPage {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  private readonly held = new Held(inject(DestroyRef));

  title = '';
  content = '';
  contact = '';
  sending = false;
  /** The device's allowance is spent. */
  mustWait = false;

  /**
   * Unset until a tab is chosen; `inbox` then already returns the enquiries.
   */
  listTab?: 'enquiry' | 'wishstore';
  /**
   * Field initialisers run from top to bottom, so `db` and `held` must stay declared above these
   * two.
   */
  readonly enquiryList = new Inbox(this.db, this.held, enquiriesPath);
  readonly wishstoreList = new Inbox(this.db, this.held, wishstoresPath);

  protected readonly email = environment.support.email;
  protected readonly toDate = toDate;

  get canSend() {
    return !!(this.title && this.content) && !this.sending;
  }

  get inbox() {
    return this.listTab === 'wishstore' ? this.wishstoreList : this.enquiryList;
  }

  /**
   * Ionic keeps pages alive, so this runs at each visit, where `ngOnInit` would run once. The user
   * has to be known before the contact can be filled in.
   */
  async ionViewDidEnter() {
    await this.held.latest('user', this.authdata.knownUser());
    this.contactFillFunc();
    this.followAllowance();
  }

  contactFillFunc() {
    // Fills an empty field only, so typed text survives a return to the page. With just one of the
    // two known there is no comma.
    this.contact ||= [this.gv.user?.email, this.gv.user?.contact].filter(Boolean).join(', ');
  }

  async submit() {
    const question = { subHeader: 'Reply unable notice', message: 'Are you sure to submit this without contact?', ok: 'Confirm' };
    // `send` checks `canSend` again, because the form may have changed while the question was
    // open.
    if (this.canSend && (this.contact || (await askOnce(this.held, 'question', () => this.messages.confirm(question))))) await this.send();
  }

  async send() {
    if (!this.canSend) return;
    if (this.gv.contactWaitMs()) return void this.messages.toast(rich`Too many submition in short time.<br />Please try it later.`);
    // Taken before the write, so what is stored is what stood in the form when sending began.
    const { title, content, contact } = this;
    // Set before the first `await`, so the second of two quick taps stops at `canSend`.
    this.sending = true;
    try {
      const enquiry = { uid: this.gv.user?.uid ?? null, title, content, contact: contact || null, createdDate: serverTime() };
      tellIfQueued(this.messages, (await this.db.add(enquiriesPath, enquiry)).outcome, 'Submitted. Thank you.');
      // Reached after a successful write only: a failed one keeps the text for another try and
      // does not count against the allowance.
      this.title = this.content = this.contact = '';
      this.gv.setcontactlimit();
      this.followAllowance();
    } catch (error) {
      tellFailure(this.messages, 'Your enquiry was not sent.', error);
    } finally {
      this.sending = false;
    }
  }

  async listTabChange(tab: unknown) {
    // Whatever is not "wishstore" counts as the enquiries. A list that already has entries is
    // shown as it is, without a new read.
    this.listTab = tab === 'wishstore' ? tab : 'enquiry';
    if (!this.inbox.docs.length) await this.inbox.fetch();
  }

  async checkEnquiry({ id, data }: Doc<Enquiry>) {
    // The tick changes on screen first and is turned back if the write fails. An enquiry never
    // ticked has no value, which becomes true.
    const checked = (data.checked = !data.checked);
    try {
      await this.db.update(docIn(enquiriesPath, id), { checked });
    } catch (error) {
      data.checked = !checked;
      tellFailure(this.messages, 'The tick was not saved.', error);
    }
  }

  async removeEnquiry({ id }: Doc<Enquiry>) {
    if (!(await askOnce(this.held, 'question', () => this.messages.confirm({ subHeader: 'Remove this enquiry?', ok: 'Confirm' })))) return;
    try {
      tellIfQueued(this.messages, await this.db.delete(docIn(enquiriesPath, id)));
      // Must come before the fetch, which keeps the present entries and reads on after the last
      // one. With ten shown, one removal leaves nine, and the fetch adds up to five older ones.
      this.enquiryList.docs = this.enquiryList.docs.filter(enquiry => enquiry.id !== id);
      await this.enquiryList.fetch();
    } catch (error) {
      tellFailure(this.messages, 'The enquiry was not removed.', error);
    }
  }

  /**
   * Locks the form while a wait remains and looks again when it should be over. With 40000 ms left
   * it returns after 40 seconds; at 0 it sets no further timer.
   */
  private followAllowance() {
    const wait = this.gv.contactWaitMs();
    this.mustWait = wait > 0;
    if (wait) this.held.after('allowance', wait, () => this.followAllowance());
  }
}
