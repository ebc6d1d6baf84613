import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ChosenDirective } from '#ui/chosen';
import type { ShopPage } from '../shop.page';

/** Stays above the list: all categories, or the groups and the open group's categories. */
@Component({
  selector: 'app-category-bar',
  imports: [ChosenDirective, IonButton, IonIcon],
  templateUrl: './category-bar.component.html',
  styleUrl: './category-bar.component.scss',
})
export class CategoryBarComponent {
  readonly page = input.required<ShopPage>();

  protected get mayArrange() {
    const { viewer, groupfunc_client } = this.page();
    return viewer.admin || (groupfunc_client ? viewer.manager : viewer.categoryEditor);
  }
}
