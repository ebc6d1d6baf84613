/*
 * Takes a restaurant owner's details, makes sure that somebody is signed in, and moves on to the
 * registration form. `nexttosignin` opens the sign-in dialog when no user is known, and calls
 * `submit` only after a confirmed sign-in. `submit` leaves the details in the shared
 * `GlobalVarService` as a prefill, files an enquiry, and navigates without waiting for it.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService, signinModal } from '#app';
import { Database, environment, Held, serverTime } from '#platform';
import { enquiriesPath } from '#records/account';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';
import { embedAddress, VideoFrameComponent } from '#ui/video';
import { PITCH } from './pitch';

/** Invites restaurant owners: files their request as an enquiry, and leads on to the form for a new shop. */
@Component({
  selector: 'app-becomepartner',
  imports: [UiModule, IonMenuButton, VideoFrameComponent],
  templateUrl: './becomepartner.page.html',
  styleUrl: './becomepartner.page.scss',
})
export class BecomepartnerPage {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  shopname = '';
  shopaddr = '';
  state = '';
  postcode = '';
  name = '';
  email = '';
  /**
   * Read while the page is constructed, so `gv` has to be declared above it. A user who signs in
   * later does not change it.
   */
  phonenum = this.gv.user?.contact ?? '';
  /** Until the next page is there, so that a double tap files one request. */
  private isLeaving = false;

  protected readonly pitch = PITCH;
  protected readonly video = embedAddress(environment.video.partnerVideoId, '?autoplay=1&controls=0&rel=0');

  async nexttosignin() {
    // Somebody already signed in skips the dialog. Closing the dialog without confirming ends
    // here, and the entered details stay on the page.
    if (!(await this.held.latest('user', this.authdata.knownUser()))) {
      const { data } = await this.dialogs.open(this.held, signinModal, { name: this.name, contact: this.phonenum, signintype: 'shop' });
      if (data?.status !== 'confirmed') return;
    }
    await this.submit();
  }

  async submit() {
    if (this.isLeaving) return;
    this.isLeaving = true;
    const { shopname, name, email, phonenum } = this;
    const address = `${this.shopaddr} ${this.state} ${this.postcode}`;
    // Set before the navigation, so that it is in place when the next page opens.
    this.gv.shopPrefill = { name: shopname, address, contact: phonenum, email };
    // An admin gets the prefilled form too, but files no enquiry.
    if (!this.gv.user?.admin) {
      const request = {
        uid: this.gv.user?.uid ?? null,
        title: `New Partner request [${shopname}]`,
        contact: email ? `${email}, ${phonenum}` : phonenum,
        shopname: shopname || undefined,
        shopaddr: address,
        fullname: name || undefined,
        createdDate: serverTime(),
      };
      // Not awaited: a failed enquiry is only logged, and must not keep the owner from the form.
      this.db.add(enquiriesPath, request).catch(error => console.warn('The partner request was not filed.', error));
    }
    try {
      await this.nav.navigateForward('/home/list/addshop/0/reg');
    } finally {
      // Reset even if the navigation fails, or the button would stay dead for as long as this page
      // lives.
      this.isLeaving = false;
    }
  }
}
