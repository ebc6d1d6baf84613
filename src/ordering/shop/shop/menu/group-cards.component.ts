import { Component, Input } from '@angular/core';
import { PictureDirective } from '#ui';
import type { ShopScroll } from '../scrolling';
import type { ShopMenu } from './shop-menu';

@Component({
  selector: 'app-group-cards',
  imports: [PictureDirective],
  styleUrl: './group-cards.component.scss',
  template: `
    @let picture = menu.shop.facts.shopimg;
    @for (group of menu.groupCate; track group.slug) {
      @if (menu.getGroupCategoryCondition(group)) {
        <button [class.noimage]="!group.img?.url" (click)="scroll.clickGroupCat(group)">
          @if (group.img || picture) {
            <img alt="" [appPicture]="group.img ? group.img.url : picture" />
          }
          <span>{{ group.name }}</span>
        </button>
      }
    }
  `,
})
export class GroupCardsComponent {
  @Input({ required: true }) menu!: ShopMenu;
  @Input({ required: true }) scroll!: ShopScroll;
}
