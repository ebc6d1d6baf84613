import { computed, inject, signal } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, Held, keepWatchingDoc } from '#platform';
import {
  clockTime,
  docIn,
  localDate,
  type MenuItem,
  type OrderType,
  type Shop,
  shopClock,
  type TableTimer,
  tableTimersPath,
} from '#records';
import { type AlertOptions, askOnce, Messages, type Question, type ToastOptions } from '#ui';
import { ticking } from '#ui/clock';
import { calcLastOpenHour } from './kitchen-hours';

const WARNING_PAUSE_MS = 5 * 60_000;

const usesTableTimer = (shop: Shop) => !!(shop.useTableTimer || shop.testfeature?.tableTimer);

/** "PM 9:05" on the shop's clock. */
const formatTimestampToString = (shop: Shop, ms: number) =>
  clockTime(localDate(shopClock(shop, new Date(ms)))).replace(/(.+) (.+)/, '$2 $1');

/** The table at which this tablet stands, with its shop as it is now, and what its guests are asked and told. */
export class GuestTable {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly messages = inject(Messages);
  readonly held = new Held();
  /** What the present guests have open. The attract screen takes it away. */
  readonly heldForGuests = new Held();

  shopkey = '';
  tableno?: number;
  /** The table that takes its guests' orders: this one, or the one that it is merged into. */
  ordersAt?: number;
  readonly shopdata = signal<Shop | undefined>(undefined);
  readonly storedMenu = signal<Doc<MenuItem>[] | undefined>(undefined);
  readonly loading = computed(() => !this.shopdata() || !this.storedMenu());
  readonly shop = computed(() => this.shopdata() ?? {});
  readonly options = computed(() => this.shop().clienttablet_options ?? {});
  readonly displayProcess = computed(() => this.shop().POS_options?.displayProcess ?? 2);
  readonly hours = ticking(now => calcLastOpenHour(this.shop(), shopClock(this.shop(), now)));
  readonly pickup = signal<OrderType>('dinein');
  tableTimer: TableTimer | null = null;

  get closedWarningClicked() {
    return this.held.has('closedWarningClicked');
  }

  dismissKitchenWarning() {
    this.flag('closedWarningClicked', WARNING_PAUSE_MS);
  }

  getTableTimer() {
    const { held, db } = this;
    const shop = this.shop();
    const isWanted =
      (usesTableTimer(shop) && shop.timerServerOptions?.showCustomerTablet) || shop.useTablePax || shop.testfeature?.tablePax;
    if (!isWanted) {
      held.release('timer');
      this.tableTimer = null;
    } else if (!held.has('timer')) {
      const path = docIn(tableTimersPath(this.shopkey), this.ordersAt!);
      held.open('timer', () => keepWatchingDoc(db, path, { next: timer => (this.tableTimer = timer ?? null) }));
    }
  }

  get serviceEnd() {
    const end = this.tableTimer?.timerout;
    return end && usesTableTimer(this.shop()) ? formatTimestampToString(this.shop(), end) : undefined;
  }

  noteTableTimer() {
    const message = `Please note that your table service is available until ${this.serviceEnd}`;
    this.tell({ header: 'Table Service Time', message }, 'Okay');
  }

  /** Nothing when a question of that name is open already, or once the guests have gone. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>, name = 'question') {
    return askOnce(this.heldForGuests, name, () => question(this.messages));
  }

  /** An alert that does not wait for the next guests. */
  tell(alert: AlertOptions, button = 'OK') {
    void this.ask(messages => messages.alert({ ...alert, buttons: [button] }));
  }

  presentToast(message: string, options?: ToastOptions) {
    this.messages.toast(message, { duration: 2500, position: 'middle', cssClass: 'middleToast', ...options });
  }

  /** `held` has that name for a while. */
  flag(name: string, ms: number) {
    this.held.after(name, ms, () => undefined);
  }
}
