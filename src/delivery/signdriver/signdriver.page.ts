import { Component, type OnDestroy } from '@angular/core';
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
import { LAST_STEP, LATER, missingAt, noAnswers, prefill, type Question } from './application';

useIcons({ camera });

const SAVED = 10;

type Photo = 'licence' | 'passport';

/** The application to drive for the platform, in five steps. */
@Component({
  selector: 'app-signdriver',
  imports: [UiModule, IonMenuButton, IonProgressBar],
  templateUrl: './signdriver.page.html',
  styleUrl: './signdriver.page.scss',
})
export class SigndriverPage implements OnDestroy {
  state: 'loading' | 'signedOut' | 'failed' | 'ready' = 'loading';
  step = 1;
  answers = { ...noAnswers };
  laterabn = false;
  locked = new Set<Question>();
  /** What "Next" has found missing. */
  missing = new Set<Question>();
  readonly uploading = new Set<Photo>();

  protected readonly details = [
    { question: 'email', label: 'Email', type: 'email' },
    { question: 'name', label: 'Name', type: 'text' },
    { question: 'mobile', label: 'Mobile number', type: 'tel' },
    { question: 'city', label: 'City', type: 'text' },
  ] as const;
  protected readonly visas = [
    { value: 'citizen', label: 'Australian citizen' },
    { value: 'permanent', label: 'Permanent resident' },
    { value: 'student', label: 'Student Visa' },
    { value: 'workingholiday', label: 'Working holiday visa' },
  ];
  private readonly held = new Held();
  private saving = false;

  constructor(
    private readonly gv: GlobalVarService,
    private readonly authdata: AuthDataService,
    private readonly db: Database,
    private readonly imgupload: ImageUploadService,
    private readonly messages: Messages,
    private readonly dialogs: Dialogs,
    private readonly nav: NavController,
  ) {}

  /** The digits that were typed, else "later" when that is ticked. */
  get abn() {
    return String(this.answers.abn).replace(/\D/g, '') || (this.laterabn ? LATER : '');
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

  ngOnDestroy() {
    this.held.releaseAll();
  }

  async getUser(user: SessionUser | null | undefined = this.gv.user) {
    this.held.release('application');
    this.state = user ? 'loading' : 'signedOut';
    if (!user) return;
    try {
      const stored = await this.held.latest('application', this.db.current(applicationPath(user.uid)));
      Object.assign(this, prefill(stored, user), { laterabn: stored?.abn === LATER, step: 1, missing: new Set(), state: 'ready' });
    } catch (error) {
      console.warn('The application was not read.', error);
      this.state = 'failed';
    }
  }

  signin() {
    return this.dialogs.open(this.held, signinModal, { signintype: '' });
  }

  async selectVehicleType() {
    if (this.locked.has('vehicle')) return;
    const buttons = ['Car', ...['Motorbike', 'Cycle'].map(text => ({ text, cssClass: 'disabled', disabled: true }))];
    const vehicle = await askOnce(this.held, 'vehicle', () => this.messages.sheet({ header: 'Select your vehicle type', buttons }));
    if (!vehicle) return;
    this.answers.vehicle = vehicle;
    this.missing.delete('vehicle');
  }

  async htmlupload(picker: FilePicker, kind: Photo) {
    const [file] = takeFiles(picker);
    if (!file || this.locked.has(kind) || this.uploading.has(kind)) return;
    this.uploading.add(kind);
    this.missing.delete(kind);
    try {
      [this.answers[kind]] = await this.imgupload.imgupload(file, 'registerDriver', null);
    } catch (error) {
      tellFailure(this.messages, 'The photo was not uploaded.', error);
    }
    this.uploading.delete(kind);
  }

  goPrev() {
    this.step--;
  }

  async goNext() {
    this.missing = new Set(missingAt(this.step, { ...this.answers, abn: this.abn }));
    if (this.missing.size) return;
    if (this.step < LAST_STEP) this.step++;
    else await this.complete();
  }

  gomain() {
    this.step = 1;
    void this.nav.navigateRoot('/');
  }

  private async complete() {
    const uid = this.gv.user?.uid;
    if (!uid || this.saving) return;
    this.saving = true;
    try {
      const application = { ...this.answers, abn: this.abn, state: 'pending', createdDate: serverTime() };
      tellIfQueued(this.messages, await this.messages.while(this.db.set(applicationPath(uid), application), 'Thank you for signing'));
      this.step = SAVED;
    } catch (error) {
      tellFailure(this.messages, 'Your application was not sent.', error);
    }
    this.saving = false;
  }
}
