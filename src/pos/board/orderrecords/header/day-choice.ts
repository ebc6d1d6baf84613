import { inject } from '@angular/core';
import { addDays, businessDay, businessDayOn } from '#records';
import { popover, reloadApp, whileShown } from '#ui';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { IdleGuard } from '#ui/idle';
import { boardKeys } from '../board-keys';
import { BoardPart } from '../board-part';
import { type BoardDay, dayText } from '../feed/board-day';
import type { SplitView } from '../floor/split-view';

export const dateviewPopover = popover(() => import('./dateview.component').then(m => m.DateviewComponent), { cssClass: 'wide' });

const RELOAD_PAUSE_MS = 3000;
const FILTER_NOTICE_MS = 1500;
const BACK_TO_TODAY_MS = 120_000;

/** Which day, whose orders and which of them the board reads; and reading it all anew. */
export class DayChoice extends BoardPart {
  private readonly idle = inject(IdleGuard);

  constructor(
    private readonly split: SplitView,
    readonly day: BoardDay,
  ) {
    super();
  }

  /** At most once in a while, however often it is tapped. */
  reload() {
    if (!this.screen.held.has('reloaded')) {
      this.screen.held.after('reloaded', RELOAD_PAUSE_MS, () => undefined);
      this.shop.start();
    }
    void this.split.restorePanelwidth();
  }

  longPressReload() {
    return reloadApp();
  }

  refresh() {
    this.split.fitToWindow();
    this.shop.start();
    this.screen.presentToast('Refreshed Screen');
  }

  shopfiltering({ shopkey, name }: { shopkey: string; name: string }) {
    this.day.shoptofilter = shopkey;
    this.day.shoptofilterName = name;
    this.day.getdata(this.day.finalStart);
  }

  yesterday() {
    this.stepDay(-1);
  }

  tomorrow() {
    this.stepDay(1);
  }

  /** "2024-05-06" */
  dateSelected(date: string) {
    this.showDate(new Date(`${date}T12:00`));
  }

  filteringAction(store = false) {
    this.day.showOngoingorder = !this.day.showOngoingorder;
    if (store) this.storage.save(boardKeys.showOngoingorder, this.day.showOngoingorder);
    const message = this.day.showOngoingorder ? 'Display ongoing orders only' : 'Display all orders';
    const notice = this.messages.loading(message, { spinner: false, duration: FILTER_NOTICE_MS, backdropDismiss: true });
    whileShown(this.screen.heldInView, 'filter notice', notice);
    this.day.getdata(this.day.finalStart);
  }

  /**
   * Shows the business day that begins on a calendar date; none later than today's. Only today's orders ring, print and go to the kitchen, so a
   * board that nobody touches goes back to them.
   */
  private showDate(date: Date) {
    const { start } = businessDayOn(date, this.shop.resettime);
    const today = businessDay(new Date(), this.shop.resettime).start;
    this.day.getdata(start < today ? start : today);
    const { held } = this.screen;
    if (this.day.isToday) held.release('another day');
    else held.open('another day', () => this.idle.watch(BACK_TO_TODAY_MS, () => this.showDate(new Date())));
  }

  private stepDay(days: 1 | -1) {
    this.showDate(addDays(this.day.finalStart, days));
    this.screen.presentToast(dayText(this.day.finalStart));
  }

  async dateView(event?: Event) {
    const { finalStart, finalEnd, shownext } = this.day;
    const inputs = { resettime: this.shop.resettime, finalStart, finalEnd, shownext };
    const { role } = await this.dialogs.open(this.screen.heldInView, dateviewPopover, inputs, { event });
    if (role === 'prev') this.yesterday();
    if (role === 'next') this.tomorrow();
    if (role === 'calendar') await this.openDatepicker();
    if (role === 'refresh') this.refresh();
  }

  async openDatepicker() {
    const inputs = { shown: isoDate(this.day.finalStart), latest: isoDate(businessDay(new Date(), this.shop.resettime).start) };
    const { data } = await this.dialogs.open(this.screen.heldInView, datepickerModal, inputs);
    if (data) this.dateSelected(data);
  }

  /** Lets a developer look at another open shop's orders, or at those of all. */
  async getShoplist() {
    if (!this.gv.user?.developer) return this.screen.presentToast('Developer only');
    const { chooseShop } = await import('./shop-filter');
    const chosen = await chooseShop(this.db, this.messages, this.screen, this.day.shoptofilter ?? this.shop.shopkey);
    if (chosen) this.shopfiltering(chosen);
  }
}
