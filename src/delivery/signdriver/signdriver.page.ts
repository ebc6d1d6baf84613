import { Component, DestroyRef, inject } from '@angular/core';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { NavController } from '@ionic/angular/nav-controller';
import { camera } from 'ionicons/icons';
import { AuthDataService, GlobalVarService, type SessionUser, signinModal } from '#app';
import { ImageUploadService } from '#app/image-upload';
import { Database, Held, serverTime } from '#platform';
import { applicationPath } from '#records/account';
import { askOnce, Dialogs, Messages, tellFailure, tellIfQueued, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { type FilePicker, takeFiles } from '#ui/editing';
import { answersOf, fields, isGiven, LATER, type Photo, prefill, steps } from './application';

useIcons({ camera });

const SAVED = 10;

/** The application to drive for the platform, in five steps. */
@Component({
  selector: 'app-signdriver',
  imports: [UiModule, IonMenuButton, IonProgressBar],
  templateUrl: './signdriver.page.html',
  styleUrl: './signdriver.page.scss',
})
export class SigndriverPage {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly imgupload = inject(ImageUploadService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);

  state: 'loading' | 'signedOut' | 'failed' | 'ready' = 'loading';
  step = 1;
  form = prefill();
  laterabn = false;
  licenceUploading = false;
  passportUploading = false;

  protected readonly details = [
    { ...fields.email, label: 'Email', type: 'email' },
    { ...fields.name, label: 'Name', type: 'text' },
    { ...fields.mobile, label: 'Mobile number', type: 'tel' },
    { ...fields.city, label: 'City', type: 'text' },
  ] as const;
  protected readonly visas = [
    { value: 'citizen', label: 'Australian citizen' },
    { value: 'permanent', label: 'Permanent resident' },
    { value: 'student', label: 'Student Visa' },
    { value: 'workingholiday', label: 'Working holiday visa' },
  ];
  private readonly held = new Held(inject(DestroyRef));
  private saving = false;

  /** The digits that were typed, else "later" when that is ticked. */
  get abn() {
    return String(this.form.uabn).replace(/\D/g, '') || (this.laterabn ? LATER : '');
  }

  private get answers() {
    return { ...answersOf(this.form), abn: this.abn };
  }

  ionViewWillEnter() {
    let uid: string | null | undefined;
    this.held.open('user', () =>
      this.authdata.user$.subscribe(user => {
        if (user === undefined || (user?.uid ?? null) === uid) return;
        uid = user?.uid ?? null;
        void this.getUser(user);
      }),
    );
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  async getUser(user: SessionUser | null | undefined = this.gv.user) {
    this.held.release('application');
    this.state = user ? 'loading' : 'signedOut';
    if (!user) return;
    try {
      const stored = await this.held.latest('application', this.db.current(applicationPath(user.uid)));
      Object.assign(this, { form: prefill(stored, user), laterabn: stored?.abn === LATER, step: 1, state: 'ready' });
    } catch (error) {
      console.warn('The application was not read.', error);
      this.state = 'failed';
    }
  }

  signin() {
    return this.dialogs.open(this.held, signinModal, { signintype: '' });
  }

  async selectVehicleType() {
    if (this.form.existvehicle) return;
    const buttons = ['Car', ...['Motorbike', 'Cycle'].map(text => ({ text, cssClass: 'disabled', disabled: true }))];
    const vehicle = await askOnce(this.held, 'vehicle', () => this.messages.sheet({ header: 'Select your vehicle type', buttons }));
    if (!vehicle) return;
    this.form.uvehicle = vehicle;
    this.form.novehicle = false;
  }

  async htmlupload(picker: FilePicker, kind: Photo) {
    const [file] = takeFiles(picker);
    const { answer, lock, missing } = fields[kind];
    const uploading = kind === 'licence' ? 'licenceUploading' : 'passportUploading';
    if (!file || this.form[lock] || this[uploading]) return;
    this[uploading] = true;
    this.form[missing] = false;
    try {
      [this.form[answer]] = await this.imgupload.imgupload(file, 'registerDriver', null);
    } catch (error) {
      tellFailure(this.messages, 'The photo was not uploaded.', error);
    }
    this[uploading] = false;
  }

  goPrev() {
    this.step--;
  }

  async goNext() {
    const { answers, form } = this;
    const asked = steps[this.step - 1];
    for (const question of asked) form[fields[question].missing] = !isGiven(answers[question]);
    if (asked.some(question => form[fields[question].missing])) return;
    if (this.step < steps.length) this.step++;
    else await this.complete();
  }

  gomain() {
    this.step = 1;
    void this.nav.navigateRoot('/');
  }

  private userRegisterLoading<T>(saving: Promise<T>) {
    return this.messages.while(saving, 'Thank you for signing');
  }

  private async complete() {
    const uid = this.gv.user?.uid;
    if (!uid || this.saving) return;
    this.saving = true;
    try {
      const application = { ...this.answers, state: 'pending', createdDate: serverTime() };
      tellIfQueued(this.messages, await this.userRegisterLoading(this.db.set(applicationPath(uid), application)));
      this.step = SAVED;
    } catch (error) {
      tellFailure(this.messages, 'Your application was not sent.', error);
    }
    this.saving = false;
  }
}
