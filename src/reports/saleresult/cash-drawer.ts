import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Held } from '#platform';
import { Dialogs, Messages } from '#ui';
import { CashDay } from '../cash/cash-day';
import { cashinoutModal, cashupModal, type CashupTab, mayCashUp } from '../cash/opening';
import type { DateChoice } from './date-choice';
import type { ReportLoader } from './report-loader';
import type { ShopChoice } from './shop-choice';

/** The cash of the day on show, and its dialogs. */
export class CashDrawer {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  cashinfoOpen = false;
  cashinoutToggle = false;

  constructor(
    readonly held: Held,
    private readonly shops: ShopChoice,
    private readonly dates: DateChoice,
    private readonly loader: ReportLoader,
  ) {}

  /** The drawer must still be counted when the network has gone before it was opened here. */
  fetchDialogsAhead() {
    for (const dialog of [cashupModal, cashinoutModal]) dialog.load().catch(() => undefined);
  }

  async openCashupCheck(target: CashupTab) {
    const { shop } = this.shops;
    if (shop && (await mayCashUp(this, shop))) await this.opencashup(target);
  }

  async opencashup(target: CashupTab) {
    const { date, isToday } = this.dates;
    const { printer_setting } = this.shops;
    const day = this.cashDay();
    if (day) await this.dialogs.open(this.held, cashupModal, { day, date, isToday, target, printer_setting });
  }

  async openCashlist() {
    const day = this.cashDay();
    if (day) await this.dialogs.open(this.held, cashinoutModal, { day });
  }

  /** The day on show. What its dialogs read or change stands in the report at once, however they are closed. */
  private cashDay() {
    const { shops, dates, loader } = this;
    const { shop } = shops;
    const { targetDate } = dates;
    const { report } = loader;
    if (!shop || !loader.hasReport) return undefined;
    const day = new CashDay(shop, targetDate, changes => {
      if (shops.shop === shop && dates.targetDate === targetDate) loader.report = { ...loader.report, ...changes };
    });
    day.state = report;
    day.reportId = report.dailyDuplicated.at(0)?.id;
    return day;
  }
}
