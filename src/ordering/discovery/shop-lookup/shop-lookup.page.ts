import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { Database, Held } from '#platform';
import { isUnseen, type Shop, shopAddress, shopsPath, slugOf } from '#records';
import { forCustomers } from '#records/shop-search';
import { PictureDirective } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';

const GREETING_MS = 2000;

/** A shop's short address: shows whose it is, then opens the shop. */
@Component({
  selector: 'app-menu',
  imports: [EmptyStateComponent, IonContent, PictureDirective],
  template: `
    <ion-content>
      <main class="shop-head">
        @if (shop) {
          <img alt="" [appPicture]="shop.img?.url" />
          <h1>{{ shop.name }}</h1>
          <p class="sv-help">{{ shop.shortinfo }}</p>
        } @else if (problem === 'failed') {
          <app-empty failed heading="The restaurant did not load" (retry)="getdata()" />
        } @else if (problem) {
          <app-empty heading="There is no restaurant at this address" />
        }
      </main>
    </ion-content>
  `,
  styleUrl: './shop-lookup.page.scss',
})
export class ShopLookupPage implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly db = inject(Database);
  private readonly navCtrl = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  shop?: Shop;
  problem?: 'unknown' | 'failed';

  ngOnInit() {
    void this.getdata();
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  async getdata() {
    this.problem = undefined;
    const namelower = this.route.snapshot.paramMap.get('namelower') ?? '';
    const named = { collection: shopsPath, where: [['namelower', '==', namelower]] } as const;
    // Anybody can register a shop under a name that is taken, so one that nobody has approved comes last.
    const queries = [...forCustomers(named), { ...named, limit: 1 }];
    const shops = await this.held
      .latest('shop', Promise.all(queries.map(query => this.db.list(query))))
      .catch(error => console.warn('The shop was not read.', error));
    const candidates = shops?.find(({ length }) => length);
    // Staff can store any address with their shop, also one that another has printed.
    const found = candidates?.findLast(({ data }) => slugOf(data.name) === namelower) ?? candidates?.at(-1);
    if (!found) return void (this.problem = shops ? 'unknown' : 'failed');

    // The page behind this one shows strangers neither its description nor its picture.
    this.shop = isUnseen(found.data) ? { name: found.data.name } : found.data;
    await this.held.wait('greeting', GREETING_MS);
    await this.navCtrl.navigateForward(shopAddress(found.id, found.data.name), { replaceUrl: true });
  }
}
