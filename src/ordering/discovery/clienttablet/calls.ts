import { inject } from '@angular/core';
import { type CallKind, TableCalls } from '#ordering/table-session';
import type { TableCall } from '#records';
import { Dialogs, modal } from '#ui';
import type { GuestTable } from './guest-table';

const BLOCK_MS = 10_000;

const CALLS = {
  attendant: {
    question: { header: 'Call attendant', message: 'Do you need a help from the staff?' },
    rang: 'Requested an attendant',
    failed: 'Please call attendant in person.',
  },
  checkout: {
    question: { header: 'Checkout', message: 'Do you want to call a staff to checkout?' },
    rang: 'Requested checkout',
    failed: 'Please call to the restaurant.',
  },
};

const customeralertModal = modal(() => import('../customeralert/customeralert.page').then(m => m.CustomeralertPage), {
  cssClass: 'auto-height',
  htmlAttributes: { 'aria-label': 'Checkout' },
});

/** What guests ask of the staff. */
export class StaffCalls {
  private readonly tableCalls = inject(TableCalls);
  private readonly dialogs = inject(Dialogs);

  waitingAttendant = false;
  waitingCheckout = false;

  constructor(private readonly table: GuestTable) {}

  get blockCalling() {
    return this.table.held.has('blockCalling');
  }

  private get place() {
    return { shopkey: this.table.shopkey, table: String(this.table.tableno) };
  }

  followCall() {
    this.table.held.open('call', () => this.tableCalls.watch(this.place, call => this.showWaiting(call)));
  }

  private showWaiting({ call, checkout }: Partial<TableCall>) {
    this.waitingAttendant = !!call;
    this.waitingCheckout = !!checkout;
  }

  async askCalling(kind: CallKind) {
    if (!(await this.table.ask(messages => messages.confirm({ ...CALLS[kind].question, ok: 'Confirm' })))) return;
    await (kind === 'attendant' ? this.callattendant() : this.checkoutcall());
  }

  callattendant() {
    return this.raiseCall('attendant');
  }

  checkoutcall() {
    return this.raiseCall('checkout');
  }

  private async raiseCall(kind: CallKind) {
    const { rang, failed } = CALLS[kind];
    this.showWaiting({ call: kind === 'attendant', checkout: kind === 'checkout' });
    if (!this.blockCalling) this.table.flag('blockCalling', BLOCK_MS);
    this.table.presentToast((await this.tableCalls.raise(this.place, kind, () => this.showWaiting({}))) ? rang : failed);
  }

  async offStaffCalling(kind: CallKind) {
    this[kind === 'attendant' ? 'waitingAttendant' : 'waitingCheckout'] = false;
    if (this.waitingAttendant || this.waitingCheckout) return;
    await this.tableCalls.withdraw(this.place);
  }

  async checkoutinform_modal() {
    const { heldForGuests, options } = this.table;
    await this.dialogs.open(heldForGuests, customeralertModal, { checkoutMessage: options().checkoutMessage });
  }
}
