import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { EmptyStateComponent } from '#ui/empty-state';
import type { ShopPage } from '../shop.page';
import { MenuBlocksPipe } from './blocks';
import { CategoryHeadComponent } from './category-head.component';
import { getNextCategory, getPrevCategory } from './group-bar';
import { GroupCardsComponent } from './group-cards.component';
import { ItemCellComponent } from './item-cell.component';
import { VoteBoxComponent } from './vote-box.component';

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
    VoteBoxComponent,
  ],
  templateUrl: './menu-list.component.html',
  styleUrl: './menu-list.component.scss',
})
export class MenuListComponent {
  readonly page = input.required<ShopPage>();

  protected readonly getPrevCategory = getPrevCategory;
  protected readonly getNextCategory = getNextCategory;

  protected get allGroupsHidden() {
    const { loading, flexGroupCatShow, groupCate } = this.page();
    return !loading && !flexGroupCatShow && groupCate.every(group => group.hide);
  }
}
