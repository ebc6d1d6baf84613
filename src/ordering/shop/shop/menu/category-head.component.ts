import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ListedCategory } from '#menu/listing';
import { windowOf } from '#records';
import type { ShopPage } from '../shop.page';

@Component({
  selector: 'app-category-head',
  imports: [IonIcon],
  host: { '[id]': 'id()' },
  templateUrl: './category-head.component.html',
  styleUrl: './category-head.component.scss',
})
export class CategoryHeadComponent {
  readonly page = input.required<ShopPage>();
  readonly category = input.required<ListedCategory>();

  protected readonly id = computed(() => `catehead-${this.category().slug}`);

  protected get window() {
    return windowOf(this.category(), this.page().limittime);
  }

  protected fold() {
    const category = this.category();
    category.folded = !category.folded && !this.page().groupfunc_client;
  }
}
