import { Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { EmptyStateComponent } from '#ui/empty-state';
import type { Ordering } from '../ordering';
import type { ShopScroll } from '../scrolling';
import type { StaffTools } from '../staff-tools';
import { MenuBlocksPipe } from './blocks';
import { CategoryHeadComponent } from './category-head.component';
import { GroupCardsComponent } from './group-cards.component';
import { ItemCellComponent } from './item-cell.component';
import type { ShopMenu } from './shop-menu';

@Component({
  selector: 'app-menu-list',
  imports: [
    CategoryHeadComponent,
    EmptyStateComponent,
    GroupCardsComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    ItemCellComponent,
    MenuBlocksPipe,
  ],
  templateUrl: './menu-list.component.html',
  styleUrl: './menu-list.component.scss',
})
export class MenuListComponent {
  @Input({ required: true }) menu!: ShopMenu;
  @Input({ required: true }) scroll!: ShopScroll;
  @Input({ required: true }) ordering!: Ordering;
  @Input({ required: true }) staff!: StaffTools;

  protected get allGroupsHidden() {
    const { shop, flexGroupCatShow, groupCate } = this.menu;
    return !shop.loading && !flexGroupCatShow && groupCate.every(group => group.hide);
  }
}
