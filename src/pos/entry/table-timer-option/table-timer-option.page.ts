import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { add, arrowUndo } from 'ionicons/icons';
import { Database, Held } from '#platform';
import { type Shop, shopPath, type TableTimerOptions, TIMER_LENGTHS } from '#records';
import { askOnce, Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ add, arrowUndo });

const LONGEST_MINUTES = 720;
const BLINK_MINUTES = 10;

/** How this device runs the table timers, and whether the guests' tablets show them. */
@Component({
  selector: 'app-table-timer-option',
  imports: [UiModule],
  templateUrl: './table-timer-option.page.html',
  styleUrl: './table-timer-option.page.scss',
})
export class TableTimerOptionPage implements OnInit {
  declare readonly opensWith: Inputs<TableTimerOptionPage, 'tableTimerOptions' | 'shopkey', 'timerServerOptions' | 'useTablePax'>;
  /** The opener keeps them on the device. */
  declare readonly closesWith: { tableTimerOptions?: TableTimerOptions };

  tableTimerOptions: TableTimerOptions = {};
  timerServerOptions?: Shop['timerServerOptions'];
  shopkey = '';
  useTablePax = false;

  mode: 'local' | 'sync' = 'local';
  timerIntervalArr: readonly number[] = [];
  blinkTrigger = BLINK_MINUTES;
  linkBuffet = false;
  paxControl = false;
  showCustomerTablet = false;
  isSaving = false;

  readonly blinkHelp = 'Timer icon on table layout, will blink to indicate when the set time approaches.';

  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  ngOnInit() {
    const { blinkTrigger, linkBuffet, paxControl, syncTimer, timerIntervalArr } = this.tableTimerOptions;
    this.mode = syncTimer ? 'sync' : 'local';
    this.timerIntervalArr = timerIntervalArr?.length ? timerIntervalArr : TIMER_LENGTHS;
    this.blinkTrigger = blinkTrigger || BLINK_MINUTES;
    this.linkBuffet = !!linkBuffet;
    this.paxControl = !!paxControl;
    this.showCustomerTablet = !!this.timerServerOptions?.showCustomerTablet;
  }

  async modeChanged() {
    if (this.mode === 'sync' || !this.useTablePax) return;
    const message = 'Table Timer is required to be used for Sync Mode, when using Table Pax.';
    await askOnce(this.held, 'question', () => this.messages.alert({ header: 'Sync Required', message, buttons: ['Okay'] }));
    this.mode = 'sync';
  }

  lengthText(minutes: number) {
    return (minutes >= 60 ? `${Math.floor(minutes / 60)}h ` : '') + (minutes % 60 ? `${minutes % 60}m` : '');
  }

  removeTime(minutes: number) {
    this.timerIntervalArr = this.timerIntervalArr.filter(other => other !== minutes);
  }

  revertTimes() {
    this.timerIntervalArr = TIMER_LENGTHS;
  }

  async addTime() {
    const typed = await askOnce(this.held, 'question', () =>
      this.messages.prompt({
        header: 'Add New Time',
        message: 'Please type new time as minutes for the table timer',
        field: { type: 'number', label: 'time', placeholder: 'numbers only (min)' },
        ok: 'Add',
      }),
    );
    if (!typed) return;
    const minutes = Math.round(Number(typed));
    if (minutes >= 1 && Number(typed) < LONGEST_MINUTES)
      this.timerIntervalArr = [...new Set([...this.timerIntervalArr, minutes])].sort((a, b) => a - b);
    else this.messages.toast(`Enter from 1 to ${LONGEST_MINUTES - 1} minutes.`);
  }

  async setBlinkTrigger() {
    const answer = await askOnce(this.held, 'question', () =>
      this.messages.form({
        header: 'Set Blinking Reminder',
        message: this.blinkHelp,
        fields: { minutes: { value: this.blinkTrigger, placeholder: '(minute)', attributes: { inputmode: 'numeric' } } },
        buttons: ['Cancel', ...[5, 10, 15].map(value => ({ text: `Set ${value} min`, value })), 'Set'],
      }),
    );
    if (answer) this.blinkTrigger = typeof answer.button === 'number' ? answer.button : Math.max(Number(answer.values.minutes) || 0, 0);
  }

  async save() {
    const { showCustomerTablet, linkBuffet } = this;
    this.isSaving = true;
    try {
      if (showCustomerTablet !== !!this.timerServerOptions?.showCustomerTablet)
        await this.db.update(shopPath(this.shopkey), { 'timerServerOptions.showCustomerTablet': showCustomerTablet });
    } catch (error) {
      this.isSaving = false;
      return tellFailure(this.messages, 'The options were not saved.', error);
    }
    const syncTimer = this.mode === 'sync';
    const tableTimerOptions = {
      ...this.tableTimerOptions,
      timerIntervalArr: [...this.timerIntervalArr],
      blinkTrigger: this.blinkTrigger || BLINK_MINUTES,
      linkBuffet,
      syncTimer,
      // Guests are kept in the synced documents only.
      paxControl: this.paxControl && syncTimer,
    };
    await this.dialogs.close(this, { tableTimerOptions }, 'save');
  }

  close() {
    void this.dialogs.close(this, {}, 'cancel');
  }
}
