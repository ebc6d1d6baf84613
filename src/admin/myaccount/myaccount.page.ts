/*
 * Lets the signed-in person see and edit their details, remove a saved card, and reach the notice
 * settings and the ways to leave. Entering the page fills the fields from the known user and
 * forgets earlier edits. Typing marks a field as edited, and saving writes just the marked fields.
 * Notices and leaving live in objects of their own, which share this page's messages.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, environment, Held } from '#platform';
import { userPath } from '#records';
import { type SavedCard, savedCardPath } from '#records/account';
import { isAccountEmail, nameFault, nameWarnings } from '#records/identity';
import { Messages, tellFailure, tellIfQueued, useIcons } from '#ui';
import { CardMarkComponent } from '#ui/card-mark';
import { UiModule } from '#ui/controls';
import * as adminIcons from '../icons';
import { AlarmSliderComponent } from './alarm-slider.component';
import { Leaving } from './leaving';
import { Notices } from './notices';

useIcons(adminIcons);

/** The signed-in person's own details, and what this device tells them of. */
@Component({
  selector: 'app-myaccount',
  imports: [UiModule, AlarmSliderComponent, CardMarkComponent],
  templateUrl: './myaccount.page.html',
  styleUrl: './myaccount.page.scss',
})
export class MyaccountPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  readonly nav = inject(NavController);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  private readonly route = inject(ActivatedRoute);
  private readonly held = new Held(inject(DestroyRef));

  /**
   * Both helpers call inject in their own fields, so they have to be created here, during
   * construction, and below the messages they are given.
   */
  readonly notices = new Notices(this.messages);
  /**
   * Reads the name late: it is still empty now, and is filled or typed over afterwards.
   */
  readonly leaving = new Leaving(this.messages, () => this.name);

  notiview = this.route.snapshot.queryParamMap.get('target') === 'notiview';
  name = '';
  email = '';
  contact = '';
  accounttype = '';
  readonly nameWarnings = nameWarnings;
  isChanged = false;
  contactClicked = false;
  card?: SavedCard;

  /** What has been typed into. Only this is saved: another device may have changed the rest since the page was filled. */
  private readonly edited = new Set<'name' | 'email'>();

  /**
   * Gives the fault's key, which finds its text in the warnings, or false. An empty name is no
   * fault here; save turns it down.
   */
  get wrongName() {
    return !!this.name && nameFault(this.name);
  }

  get wrongEmail() {
    return !!this.email && !isAccountEmail(this.email);
  }

  get allFieldsGood() {
    return !this.wrongName && !this.wrongEmail;
  }

  ngOnInit() {
    this.notices.readPrinterBeep();
  }

  ionViewWillEnter() {
    void this.getdata();
  }

  async getdata() {
    const user = await this.held.latest('user', this.authdata.knownUser());
    // Without a user there is nothing to fill in, so the page gives way to the root.
    if (!user) return void this.nav.navigateRoot('/');
    Object.assign(this, {
      name: user.name ?? '',
      email: user.email ?? '',
      contact: user.contact ?? '',
      accounttype: user.accounttype ?? '',
    });
    this.isChanged = false;
    // The fields now equal the user's record again, so no earlier edit may be carried into the
    // next save.
    this.edited.clear();
    // A failed read keeps the card already shown.
    this.card = await this.db.get(savedCardPath(user.uid)).catch(() => this.card);
  }

  changeDetect_name(name: string) {
    this.name = name;
    this.edited.add('name');
    this.isChanged = name !== this.gv.user?.name;
  }

  changeDetect_email(email: string) {
    this.email = email;
    this.edited.add('email');
    this.isChanged = email !== this.gv.user?.email;
  }

  async save() {
    const { name, email, messages } = this;
    if (!name) return void messages.toast('Failed to update.\nPlease check the fileds.');
    if (!this.isChanged || !this.gv.user) return;
    // Spreading false adds nothing: with just the name typed, this is { name: 'Olivia' }. An
    // emptied email is stored as null.
    const changes = { ...(this.edited.has('name') && { name }), ...(this.edited.has('email') && { email: email || null }) };
    try {
      tellIfQueued(messages, await this.db.update(userPath(this.gv.user.uid), changes), 'Updated.');
      // The fields may have been typed into while the write ran. Comparing them with the values
      // sent keeps such text marked as unsaved, and its edits stay in the set.
      this.isChanged = name !== this.name || email !== this.email;
      if (!this.isChanged) this.edited.clear();
    } catch (error) {
      tellFailure(messages, 'Your details were not saved.', error);
    }
  }

  async removecard() {
    const uid = this.gv.user?.uid;
    // The uid is taken before the question, so the answer applies to the person who was asked.
    if (!uid || !(await this.messages.confirm({ header: 'Remove Card', ok: 'Remove' }))) return;
    try {
      tellIfQueued(this.messages, await this.db.delete(savedCardPath(uid)), 'Your card has been removed');
      // Reached after the delete has gone through or been queued; an error leaves the card on
      // screen.
      this.card = undefined;
    } catch (error) {
      tellFailure(this.messages, 'The card was not removed.', error);
    }
  }

  openPolicy(query = '') {
    this.gv.openWindow(environment.policyAddress + query);
  }
}
