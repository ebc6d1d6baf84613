/*
 * Shows one shop's point history page by page. getHistory fetches one page and appends it; called
 * without an argument it starts from the newest entry, and loadMoreHistory passes it the last
 * entry shown as the place to continue. The loading flag doubles as a lock, and rows already shown
 * survive a failed request.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { AuthDataService } from '#app';
import { Database, type Doc } from '#platform';
import { DOCUMENT_ID, groupHistoryPath, type LoyaltyHistoryEntry, toDate } from '#records';
import { Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';

/** The points that this shop has given and taken back, newest first. */
@Component({
  selector: 'app-reward-history',
  imports: [UiModule],
  template: `
    @if (historyData.length) {
      <div class="sv-card">
        <table>
          <tr class="sv-help">
            <th>Date</th>
            <th class="number">Reward Rate</th>
            <th>Phone Number</th>
            <th class="number">Points</th>
            <th>Source</th>
            <th class="number">Paid</th>
            <th>Type</th>
          </tr>
          @for (entry of historyData; track entry.id) {
            <tr>
              <td>{{ toDate(entry.data.timestamp)?.getTime() | date: 'a hh:mm:ss, EEE dd MMM yyyy' }}</td>
              <td class="number">{{ entry.data.rewardRate }}%</td>
              <td>{{ formatPhoneNumber(entry.data.phoneNumber) }}</td>
              <td class="number">
                <b>{{ entry.data.points }}</b>
              </td>
              <td>{{ entry.data.source }}</td>
              <td class="number">{{ '$' + (entry.data.totalPayable ?? 0) }}</td>
              <td>{{ entry.data.type }}</td>
            </tr>
          }
        </table>
      </div>
    }
    @if (loading) {
      <ion-spinner class="more" aria-label="Loading" />
    } @else if (historyData.length) {
      <ion-button class="more" color="light" (click)="loadMoreHistory()">Load More</ion-button>
    } @else if (failed) {
      <app-empty failed heading="The history did not load" (retry)="getHistory()" />
    } @else {
      <app-empty heading="No history data available." />
    }
  `,
  styleUrl: './tab.scss',
})
export class RewardHistoryComponent implements OnInit {
  historyData: Doc<LoyaltyHistoryEntry>[] = [];
  loading = false;
  failed = false;
  readonly pageSize = 50;

  protected readonly toDate = toDate;
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  ngOnInit() {
    void this.getHistory();
  }

  async getHistory(lastDoc?: Doc<LoyaltyHistoryEntry>) {
    // A second call during a load would start after the same entry and append the same page twice.
    if (this.loading) return;
    this.loading = true;
    try {
      const shop = await this.authdata.knownShop();
      // Without a group there is nothing to query; the finally block still clears loading, so the
      // spinner goes away.
      if (!shop?.data.shopGroupId) return;
      // Entries can share a timestamp, so the document id breaks the tie. startAfter must give its
      // values in the order of orderBy: the timestamp, then the id. With the timestamp alone,
      // entries of the same instant could be skipped at a page boundary.
      const page = await this.db.list({
        collection: groupHistoryPath(shop.data.shopGroupId),
        where: [['shopKey', '==', shop.id]],
        orderBy: [
          ['timestamp', 'desc'],
          [DOCUMENT_ID, 'desc'],
        ],
        startAfter: lastDoc && [lastDoc.data.timestamp, lastDoc.id],
        limit: this.pageSize,
      });
      this.historyData = [...this.historyData, ...page];
      this.failed = false;
    } catch (error) {
      this.failed = true;
      // With rows on screen the template does not show the failure, so it is reported as a
      // message; a failed first page is shown by the template through failed.
      if (lastDoc) tellFailure(this.messages, 'Older entries did not load.', error);
      else console.warn('Error fetching loyalty history:', error);
    } finally {
      this.loading = false;
    }
  }

  loadMoreHistory() {
    return this.getHistory(this.historyData.at(-1));
  }

  formatPhoneNumber(stored: string | undefined) {
    // '+61491570156' becomes '0491-570-156'; a number of another shape is returned unchanged, and
    // undefined stays undefined.
    return stored?.replace(/^\+61(\d{3})(\d{3})(\d{3})$/, '0$1-$2-$3');
  }
}
