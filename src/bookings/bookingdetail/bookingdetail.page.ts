import { Component, DestroyRef, inject, Input } from '@angular/core';
import { calendar, clipboard, mail, send } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database, deleteField, Held, serverTime, Shell, Timestamp, type Transaction } from '#platform';
import { type Booking, bookingPath, BookingState, type DepositUse, type KeyedBooking, toDate } from '#records';
import { bookingText, partyText, tablesText } from '#records/bookings';
import { askOnce, Dialogs, type Inputs, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { dial, writeMail } from '#ui/dial';
import { bookingMessages } from '../messages';
import { usedText } from '../wording';

useIcons({ calendar, clipboard, mail, send });

const REPLIES = ['Absolutely!', 'Sounds Good', 'We will try', 'Not sure', 'No, Sorry'];
const LONGEST_REPLY = 100;
const USE_UNKNOWN = {
  header: 'No Connection',
  message: 'Another till may have used this deposit. Please check the connection and try again.',
};

/** One booking, for staff. It writes the check-in, the reply and the deposit's mark itself; what else is decided, the calendar carries out. */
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
  private readonly markId = this.db.newId();
  isMarking = false;

  protected readonly view = { bookingText, partyText, tablesText, toDate, usedText };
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

  /**
   * Marks the deposit as used, or takes the mark off. Each half of a party may name it at another till, so this is decided on what is
   * stored, and never without the server.
   */
  async markDeposit() {
    const shown = this.data.depositUsed;
    const question = { header: 'Deposit not used after all?', message: shown && usedText(shown), cancel: 'No', ok: 'Take Mark Off' };
    if (this.isMarking || (shown && !(await askOnce(this.held, 'mark', () => this.messages.confirm(question))))) return;
    this.isMarking = true;
    try {
      const answer = await this.db.transactionNow(transaction => this.changeMark(transaction, shown));
      if (!answer) return void this.messages.alert(USE_UNKNOWN);
      const { used } = answer;
      this.data = { ...this.data, depositUsed: used };
      if (used && used.id !== this.markId)
        void this.messages.alert({ header: 'Deposit already used', message: `${usedText(used)}\nPlease do not take it off another bill.` });
    } catch (error) {
      tellFailure(this.messages, 'The mark was not changed.', error);
    } finally {
      this.isMarking = false;
    }
  }

  /** Gives the mark that is then stored. It is another device's when that has changed it since it was `shown`. */
  private async changeMark(transaction: Transaction, shown?: DepositUse): Promise<{ used?: DepositUse }> {
    const path = bookingPath(this.data.key);
    const used = (await transaction.get(path))?.depositUsed;
    if (shown ? used?.id !== shown.id : used) return { used };
    const mark = { id: this.markId, by: this.gv.user?.name ?? null };
    transaction.update(path, { depositUsed: shown ? deleteField() : { ...mark, time: serverTime() } });
    return shown ? {} : { used: { ...mark, time: Timestamp.now() } };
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
