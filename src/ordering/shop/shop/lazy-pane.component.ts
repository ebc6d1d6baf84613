import { Component, input } from '@angular/core';
import { reloadApp } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { InfoTabComponent } from '../info/info-tab.component';
import { ReviewTabComponent } from '../reviews/review-tab.component';
import { GuestGateComponent } from '../table-guest/gate.component';
import type { ShopPage } from './shop.page';

/**
 * A part of the page that the menu need not wait for. It is built when it is first shown, and then stays.
 * The tabs are fetched a little after the menu, while there still is a connection.
 */
@Component({
  selector: 'app-lazy-pane',
  imports: [EmptyStateComponent, GuestGateComponent, InfoTabComponent, ReviewTabComponent],
  template: `
    @let shop = page();
    @switch (pane()) {
      @case ('gate') {
        @defer (on immediate) {
          <app-guest-gate [page]="shop" />
        } @error {
          <app-empty heading="The menu did not load" failed [help]="page().wayOut" (retry)="reload()" />
        }
      }
      @case ('info') {
        @defer (when shop.activeTab === 'info'; prefetch on timer(5s)) {
          <app-shop-info [page]="shop" />
        } @error {
          <app-empty heading="The information did not load" failed [help]="page().wayOut" (retry)="reload()" />
        }
      }
      @case ('review') {
        @defer (when shop.activeTab === 'review'; prefetch on timer(5s)) {
          <app-shop-reviews [page]="shop" [shopkey]="shop.key" [active]="shop.activeTab === 'review'" />
        } @error {
          <app-empty heading="The reviews did not load" failed [help]="page().wayOut" (retry)="reload()" />
        }
      }
    }
  `,
})
export class LazyPaneComponent {
  readonly page = input.required<ShopPage>();
  readonly pane = input.required<'gate' | 'info' | 'review'>();

  protected async reload() {
    if (!(await reloadApp())) this.page().presentToast('There is still no connection.');
  }
}
