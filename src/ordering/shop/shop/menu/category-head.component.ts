import { Component, computed, Input, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ListedCategory } from '#menu/listing';
import { windowOf } from '#records';
import type { ShopState } from '../shop-state';

@Component({
  selector: 'app-category-head',
  imports: [IonIcon],
  host: { '[id]': 'id()' },
  templateUrl: './category-head.component.html',
  styleUrl: './category-head.component.scss',
})
export class CategoryHeadComponent {
  @Input({ required: true }) shop!: ShopState;
  readonly category = input.required<ListedCategory>();

  protected readonly id = computed(() => `catehead-${this.category().slug}`);

  protected get window() {
    return windowOf(this.category(), this.shop.limittime);
  }

  protected fold() {
    const category = this.category();
    category.folded = !category.folded && !this.shop.groupfunc_client;
  }
}
