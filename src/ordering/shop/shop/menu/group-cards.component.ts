import { Component, input } from '@angular/core';
import { PictureDirective } from '#ui';
import type { ShopPage } from '../shop.page';

@Component({
  selector: 'app-group-cards',
  imports: [PictureDirective],
  styleUrl: './group-cards.component.scss',
  template: `
    @let shop = page();
    @for (group of shop.groupCate; track group.slug) {
      @if (shop.getGroupCategoryCondition(group)) {
        <button [class.noimage]="!group.img?.url" (click)="shop.clickGroupCat(group)">
          @if (group.img || shop.shopimg) {
            <img alt="" [appPicture]="group.img ? group.img.url : shop.shopimg" />
          }
          <span>{{ group.name }}</span>
        </button>
      }
    }
  `,
})
export class GroupCardsComponent {
  readonly page = input.required<ShopPage>();
}
