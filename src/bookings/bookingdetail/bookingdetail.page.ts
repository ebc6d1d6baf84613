import { Component, DestroyRef, inject, Input } from '@angular/core';
import { calendar, clipboard, mail, send } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, Held, Shell } from '#platform';
import { type Booking, bookingPath, BookingState, type KeyedBooking, toDate } from '#records';
import { bookingText } from '#records/bookings';
import { askOnce, Dialogs, type Inputs, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { dial, writeMail } from '#ui/dial';
import { bookingMessages } from '../messages';
import { partyText, tablesText } from '../wording';

useIcons({ calendar, clipboard, mail, send });

const REPLIES = ['Absolutely!', 'Sounds Good', 'We will try', 'Not sure', 'No, Sorry'];
const LONGEST_REPLY = 100;

/** One booking, for staff. It writes the check-in and the reply itself; what else is decided, the calendar carries out. */
@Component({
  selector: 'app-bookingdetail',
  imports: [UiModule],
  templateUrl: './bookingdetail.page.html',
  styleUrl: './bookingdetail.page.scss',
})
export class BookingdetailPage {
  declare readonly opensWith: Inputs<BookingdetailPage, 'data'>;
  declare readonly closesWith: { func: 'confirm' | 'goedit' | 'cancel' };

  /** A copy of its own. */
  @Input({ required: true }) data!: KeyedBooking;

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  private readonly messages = bookingMessages();

  protected readonly view = { bookingText, partyText, tablesText, toDate };
  protected readonly State = BookingState;

  get isRequest() {
    return this.data.state === BookingState.pending || this.data.state === BookingState.amendRequested;
  }

  get headerColor() {
    if (this.isRequest) return 'danger';
    return this.data.state === BookingState.cancelRequested ? 'medium' : undefined;
  }

  get showsShop() {
    return !!this.gv.user?.admin || !!this.gv.user?.shoplist?.length;
  }

  /** The signed-in guest who asked for it. Guests choose their names, and one who is called like the owner must not pass for them. */
  get requester() {
    const { bookby, shopkey } = this.data;
    const isShown = bookby?.uid && !bookby.shopmember && (this.gv.user?.admin || this.gv.user?.shopkey === shopkey);
    return isShown ? `${bookby.name ?? ''} (guest)` : undefined;
  }

  close() {
    return this.dialogs.close(this);
  }

  confirm() {
    return this.dialogs.close(this, { func: 'confirm' });
  }

  goedit() {
    return this.dialogs.close(this, { func: 'goedit' });
  }

  cancelbooking() {
    return this.dialogs.close(this, { func: 'cancel' });
  }

  async checkedIn() {
    const checkedIn = !this.data.checkedIn;
    if ((await this.write({ checkedIn }, 'The check-in was not saved.')) && checkedIn)
      this.messages.toast('Checked In.', { duration: 500, color: 'success', position: 'middle', cssClass: 'middleToast' });
  }

  async noteConfirm() {
    const answer = await askOnce(this.held, 'reply', () =>
      this.messages.form({
        header: 'Notify to customer',
        message: 'Message will be included in confirmation E-mail\nReply to customer regarding the note as..',
        fields: { customReply: { label: 'Custom Reply', placeholder: 'Custom message...', value: this.data.noteConfirmText } },
        buttons: ['Enter Custom Reply', ...REPLIES, 'Skip reply'],
      }),
    );
    if (!answer) return;
    const reply = answer.button === 'Enter Custom Reply' ? answer.values.customReply.slice(0, LONGEST_REPLY) : answer.button;
    if (reply) await this.write({ noteConfirmText: answer.button === 'Skip reply' ? null : reply }, 'The reply was not saved.');
  }

  call(contact: string) {
    dial({ shell: this.shell, messages: this.messages }, contact);
  }

  emailfunc(address: string) {
    writeMail(this.shell, address);
  }

  private async write(change: Pick<Booking, 'checkedIn' | 'noteConfirmText'>, whatFailed: string): Promise<boolean> {
    const before = this.data;
    this.data = { ...before, ...change };
    try {
      await this.db.update(bookingPath(before.key), change);
      return true;
    } catch (error) {
      this.data = before;
      tellFailure(this.messages, whatFailed, error);
      return false;
    }
  }
}
