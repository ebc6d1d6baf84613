/*
 * Reads the scan records once, turns them into rows and draws only a part of them. Reading,
 * sorting and asking for more all end in the same step, which sorts the full result and cuts off
 * the visible rows.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { AuthDataService } from '#app';
import { LongLists } from '#platform/long-lists';
import { allQrScans, toDate } from '#records';
import { UiModule } from '#ui/controls';
import { AdminHeaderComponent } from '../lists/admin-header.component';
import { ListFootComponent } from '../lists/list-foot.component';

interface ScanRow {
  NAME: string;
  TYPE: string;
  COUNT: number;
  /** Milliseconds ago, when the report was read. */
  'LAST SCAN': number;
}

const ROWS_AT_ONCE = 200;

/** How often each takeaway link of every shop has been scanned. */
@Component({
  selector: 'app-qrscanreport',
  imports: [UiModule, AdminHeaderComponent, ListFootComponent],
  templateUrl: './qrscanreport.page.html',
  styleUrl: './qrscanreport.page.scss',
})
export class QrscanreportPage implements OnInit {
  private readonly authdata = inject(AuthDataService);
  private readonly longLists = inject(LongLists);
  readonly columns: { title: string; type: keyof ScanRow }[] = [
    { title: 'RESTAURANT', type: 'NAME' },
    { title: 'TYPE', type: 'TYPE' },
    { title: 'COUNT', type: 'COUNT' },
    { title: 'LAST SCAN', type: 'LAST SCAN' },
  ];
  /** In the order read. */
  result: ScanRow[] = [];
  /** The first of them in the chosen order: thousands at once would take seconds to draw. */
  shown: ScanRow[] = [];
  type?: keyof ScanRow;
  direction?: 'asc' | 'desc';
  loading = true;
  failed = false;

  ngOnInit() {
    void this.getdata();
  }

  async getdata() {
    Object.assign(this, { loading: true, failed: false });
    try {
      // Anyone but an administrator gets an empty report, without a read or an error.
      const scans = (await this.authdata.knownUser())?.admin ? await this.longLists.list(allQrScans) : [];
      this.result = scans.map(({ data }) => ({
        NAME: String(data.shopnanme ?? ''),
        TYPE: String(data.desc ?? ''),
        COUNT: data.count,
        'LAST SCAN': Date.now() - (toDate(data.lastScanedDate ?? null)?.getTime() ?? NaN),
      }));
      this.showFirst(ROWS_AT_ONCE);
    } catch (error) {
      console.warn('The scans were not read.', error);
      this.failed = true;
    }
    this.loading = false;
  }

  sortBy(type: keyof ScanRow) {
    this.type = type;
    // The direction starts undefined, so the first call sorts ascending and the second descending.
    this.direction = this.direction === 'asc' ? 'desc' : 'asc';
    this.showFirst(this.shown.length);
  }

  showMore() {
    // 200 rows become 400; when fewer exist, the slice stops at the last one.
    this.showFirst(this.shown.length + ROWS_AT_ONCE);
  }

  private showFirst(count: number) {
    const { type, result } = this;
    const sign = this.direction === 'desc' ? -1 : 1;
    // The comparison works for text and numbers alike: 3 against 7 gives 0 - 1 = -1, which a
    // descending sign turns into 1. toSorted makes a copy, so the result keeps the order it was
    // read in.
    const sorted = type ? result.toSorted((a, b) => sign * (Number(a[type] > b[type]) - Number(a[type] < b[type]))) : result;
    this.shown = sorted.slice(0, count);
  }
}
