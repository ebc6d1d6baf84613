import { Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ChosenDirective } from '#ui/chosen';
import type { ShopScroll } from '../scrolling';
import type { StaffTools } from '../staff-tools';
import type { ShopMenu } from './shop-menu';

/** Stays above the list: all categories, or the groups and the open group's categories. */
@Component({
  selector: 'app-category-bar',
  imports: [ChosenDirective, IonButton, IonIcon],
  templateUrl: './category-bar.component.html',
  styleUrl: './category-bar.component.scss',
})
export class CategoryBarComponent {
  @Input({ required: true }) menu!: ShopMenu;
  @Input({ required: true }) scroll!: ShopScroll;
  @Input({ required: true }) staff!: StaffTools;

  protected get mayArrange() {
    const { viewer, groupfunc_client } = this.menu.shop;
    return viewer.admin || (groupfunc_client ? viewer.manager : viewer.categoryEditor);
  }
}
