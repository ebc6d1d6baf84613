import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database, errorCode, type Held, within } from '#platform';
import { deviceZone, twoDigits } from '#records';
import { estimateText, type RegistrationAnswer, type RegistrationPlace, type RegistrationRequest } from '#records/waitlist';
import { askOnce, Dialogs, type Messages, modal } from '#ui';
import { IdleGuard } from '#ui/idle';
import { TimeoutPage } from '../timeout/timeout.page';
import type { Registration } from './registration';

/** Milliseconds without a touch. */
const timeoutCounter = 30_000;
const ANSWER_PATIENCE_MS = 10_000;

// Part of the page's own script: a kiosk shows it also while there is no network.
const timeoutModal = modal(async () => TimeoutPage, { cssClass: 'auto-height' });

const NO_ANSWER = 'Your registration is not confirmed. Check the connection and try again.';
const REFUSALS: Record<string, string> = {
  'functions/failed-precondition': 'Currently, Waitlist has been closed.',
  'functions/resource-exhausted': 'Too many have registered from this network. Please ask our staff.',
};

/** A page on which guests register. */
export interface Desk {
  readonly form: Registration;
  readonly held: Held;
  readonly messages: Messages;
  allInfoClear(): void;
}

export type Registered = RegistrationAnswer & { id: string };

/** What the kiosk and the page behind the QR code do alike. */
@Injectable({ providedIn: 'root' })
export class Reception {
  private readonly functions = inject(CloudFunctions);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly idle = inject(IdleGuard);

  constructor() {
    this.functions.fetchAhead();
  }

  /** Nothing when the party is not known to be registered; the guest has then been told, and may try again. */
  async register({ form, messages }: Desk, place: RegistrationPlace): Promise<Registered | undefined> {
    if (form.loading) return void messages.toast('Please wait');
    const { party, entryIds } = form;
    const id = entryIds.get(party.contact) ?? this.db.newId();
    entryIds.set(party.contact, id);
    const request: RegistrationRequest = { ...place, id, party, timeZoneId: deviceZone() };
    form.loading = true;
    try {
      if (this.db.offline) return void messages.toast(NO_ANSWER, { duration: 5000 });
      return { ...(await within(ANSWER_PATIENCE_MS, this.functions.call<RegistrationAnswer>('joinWaitlist', request))), id };
    } catch (error) {
      console.warn('The party was not registered.', error);
      return void messages.toast(REFUSALS[errorCode(error) ?? ''] ?? NO_ANSWER, { duration: 5000 });
    } finally {
      form.loading = false;
    }
  }

  /** Shows the guest their number until they, or the time, close it. */
  async showDone(held: Held, { number, estimate }: Registered, lastServing: string) {
    this.dialogs.dismiss(held, timeoutModal);
    const estimateTime = estimateText(estimate ?? 0);
    await this.dialogs.open(held, timeoutModal, { target: 'done', currNumber: twoDigits(number), lastServing, estimateTime } as const);
  }

  /** Asks whoever has stopped past the first step whether they are still there, and clears the form if not. */
  timeoutCounterFunc(desk: Desk) {
    const timeoutModalFunc = async () => {
      if (desk.form.step === 1 || desk.form.loading) return;
      const { role } = await this.dialogs.open(desk.held, timeoutModal, { target: 'timeout' } as const, { backdropDismiss: false });
      if (role === 'restart') desk.allInfoClear();
    };
    desk.held.open('idle', () => this.idle.watch(timeoutCounter, () => void timeoutModalFunc()));
  }

  async offerRestart(desk: Desk) {
    const question = { header: 'Do you want to restart?', message: 'All Informations that entered will be cleared.', ok: 'Restart' };
    if (await askOnce(desk.held, 'restart', () => desk.messages.confirm(question))) desk.allInfoClear();
  }

  /** Answers with the address that was chosen. */
  tellNoSettings({ held, messages }: Desk) {
    return askOnce(held, 'no settings', () =>
      messages.alert({
        header: 'No settings',
        message: 'Please set waiting system setting',
        backdropDismiss: false,
        buttons: [
          { text: 'Home', value: '/home' },
          { text: 'Go Setting', value: '/queuesetting' },
        ],
      }),
    );
  }
}
