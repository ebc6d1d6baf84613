/*
 * Shows the messages of one day in a dialog, with an optional filter by type and a choice of
 * direction. The opener supplies the day's data; the template reads `rows`, which is derived
 * afresh from that data, `filtering` and `sort` at each read.
 */
import { Component, inject, Pipe, type PipeTransform } from '@angular/core';
import { GlobalVarService } from '#app';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as waitlistIcons from '../icons';
import type { SmsBalanceDay } from '../setting/balance/balance';

useIcons(waitlistIcons);

@Pipe({ name: 'hideMiddleNumbers' })
class HideMiddleNumbersPipe implements PipeTransform {
  /**
   * "0412345678" becomes "0412****678"; a missing or empty number gives an empty text.
   */
  transform(number: string | null | undefined) {
    return number ? `${number.slice(0, 4)}****${number.slice(-3)}` : '';
  }
}

/** The messages behind one day of the SMS balance. */
@Component({
  selector: 'app-smsbalance-tolist-byday',
  imports: [UiModule, HideMiddleNumbersPipe],
  templateUrl: './smsbalance-tolist-byday.page.html',
  styleUrl: './smsbalance-tolist-byday.page.scss',
})
export class SmsBalanceListModal {
  declare readonly opensWith: Inputs<SmsBalanceListModal, 'smsBalanceOneDayData'>;

  protected readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);
  smsBalanceOneDayData!: SmsBalanceDay;
  toggleFullNumber = false;
  /** The type that is shown alone. */
  filtering = '';
  sort: 'asc' | 'desc' = 'asc';

  protected readonly filters = [
    { type: 'waitin', label: 'Waiting In' },
    { type: 'call', label: 'Call' },
  ];

  /**
   * The index is taken before filtering and reversing, so a row keeps its position in the day's
   * data. Nothing is sorted by time: "asc" is the order as delivered. Reversing in place is
   * harmless because `map` and `filter` have made new arrays.
   */
  get rows() {
    const rows = this.smsBalanceOneDayData.contactAndTimestamp
      .map((message, index) => ({ ...message, index }))
      .filter(({ type }) => !this.filtering || type === this.filtering);
    return this.sort === 'asc' ? rows : rows.reverse();
  }

  toggleFilter(type: string) {
    // Choosing the active type again clears the filter.
    this.filtering = this.filtering === type ? '' : type;
  }

  doSort() {
    this.sort = this.sort === 'asc' ? 'desc' : 'asc';
  }

  close() {
    void this.dialogs.close(this);
  }
}
