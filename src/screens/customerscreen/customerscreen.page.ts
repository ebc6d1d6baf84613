import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { environment, Held } from '#platform';
import { type Shop, type SubBill, sumOf } from '#records';
import { UiModule } from '#ui/controls';
import { embedAddress, VideoFrameComponent } from '#ui/video';
import { CustomerBillPanel } from '../bill/customer-bill-panel';

const HEADINGS = { pickup: 'Takeaway', dinein: 'Dine-in', delivery: '' };

/** The earlier form of the second screen: the cart that stands in the shop's document, beside a video. */
@Component({
  selector: 'app-customerscreen',
  imports: [UiModule, CustomerBillPanel, VideoFrameComponent],
  template: `
    <ion-header
      ><ion-toolbar
        ><ion-title>{{ gv.user?.shopname }}</ion-title></ion-toolbar
      ></ion-header
    >
    <main>
      @if (splitbill.length) {
        <app-customer-bill-panel [splitbill]="splitbill" [splitselected]="1" [heading]="heading" />
      }
      <app-video-frame [address]="video" />
    </main>
  `,
  styles: `
    main {
      display: grid;
      flex: 1;
      grid-auto-columns: minmax(0, 1fr);
      align-items: center;
      gap: var(--sv-16);
      min-height: 0;
      padding: var(--sv-16);
      overflow-y: auto;
      background: var(--sv-ground);
    }
    @media (min-width: 740px) {
      main {
        grid-auto-flow: column;
        grid-auto-rows: minmax(0, 1fr);
      }
    }
  `,
  host: { class: 'sv-dark' },
})
export class CustomerscreenPage implements OnInit {
  splitbill: SubBill[] = [];

  protected readonly gv = inject(GlobalVarService);
  protected readonly heading = HEADINGS[this.gv.pickup || 'pickup'];
  protected readonly video = embedAddress(environment.video.customerScreenVideoId);
  private readonly authdata = inject(AuthDataService);
  private readonly held = new Held(inject(DestroyRef));

  ngOnInit() {
    this.held.open('shop', () => this.authdata.shop$.subscribe(shop => this.getShopCart(shop?.data)));
  }

  private getShopCart({ shopcart }: Shop = {}) {
    const item = shopcart?.item ?? [];
    const total = sumOf(item, line => line.total);
    this.splitbill = shopcart ? [{ ...shopcart, item, total, subtotal: total, adjusttotal: undefined }] : [];
  }
}
