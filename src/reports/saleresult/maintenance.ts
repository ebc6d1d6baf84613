import { inject } from '@angular/core';
import type { Held } from '#platform';
import { askOnce, Messages, tellFailure } from '#ui';
import { ReportStore } from '../store';
import type { DateChoice } from './date-choice';
import type { PeriodLoader } from './period-loader';
import type { ReportLoader } from './report-loader';
import type { ListedReport } from './rules/period';
import type { ShopChoice } from './shop-choice';

/** Milliseconds between two re-calculations. */
const calulatingDelay = 5000;

/** Computes stored reports again, and removes surplus ones. */
export class Maintenance {
  private readonly store = inject(ReportStore);
  private readonly messages = inject(Messages);

  lastCalulating = Date.now();
  /** The stored reports are listed. */
  dupDataCheck = false;

  constructor(
    private readonly held: Held,
    private readonly shops: ShopChoice,
    private readonly dates: DateChoice,
    private readonly periods: PeriodLoader,
    private readonly loader: ReportLoader,
  ) {}

  private isTooSoon() {
    const left = this.lastCalulating + calulatingDelay - Date.now();
    if (left > 0) this.messages.toast(`Please retry in ${Math.ceil(left / 1000)}s`, { duration: 2500 });
    else this.lastCalulating = Date.now();
    return left > 0;
  }

  async recalculating() {
    const { dates, loader } = this;
    if (!this.isTooSoon() && (!dates.isToday || loader.report.dailyDuplicated.length))
      await loader.show(dates.targetDate, load => loader.loadDay(load, { anew: true }));
  }

  async recalculatingMonthdata() {
    if (this.isTooSoon()) return;
    await this.loader.show(this.dates.targetDate, async load => {
      await this.store.forgetMonth(load.shop, load.date);
      return this.periods.getperioddata(load);
    });
  }

  async deleteDuplicate(entry: ListedReport) {
    const question = { header: 'Delete duplicated data', subHeader: entry.dateStr, ok: 'Delete' };
    if (await askOnce(this.held, 'delete', () => this.messages.confirm(question))) await this.deleteAll([entry]);
  }

  async deleteDuplicateAll(entries: ListedReport[]) {
    const question = { header: 'Delete duplicated data ALL', subHeader: `${entries.length} items`, ok: 'Delete All' };
    if (await askOnce(this.held, 'delete', () => this.messages.confirm(question))) await this.deleteAll(entries);
  }

  private async deleteAll(entries: ListedReport[]) {
    const { loader, shops, dates } = this;
    const { report } = loader;
    const ids = entries.map(({ id }) => id);
    if (!shops.shop) return;
    try {
      await this.held.latest('deleting', this.store.forgetDays(shops.shop, ids));
    } catch (error) {
      return tellFailure(this.messages, 'Nothing was deleted.', error);
    }
    if (loader.report !== report || loader.loading) return;
    const listed = dates.viewtype === 'daily' ? 'dailyDuplicated' : 'existDuplicated';
    const left = report[listed].filter(({ id }) => !ids.includes(id));
    if (left.length) loader.report = { ...report, [listed]: left };
    else await loader.getdata();
  }
}
