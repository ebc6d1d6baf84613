import { Component, input } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { slugOf } from '#records';
import { UiModule } from '#ui/controls';
import { AlertCardComponent } from '../alerts/alert-card.component';
import type { CategoryorderComponent } from '../categoryorder.component';
import type { CategoryEntry } from '../entries';
import { belongsTo, type Member } from '../groups/group-rules';
import type { Segment } from '../manager-state';

const LAST_COLUMN: Partial<Record<Segment, string>> = {
  ordering: 'Ordering',
  visible: 'Visibility',
  limittime: 'Limit Time',
  alert: 'Alert',
};

/** The categories, each with the controls of the chosen segment. */
@Component({
  selector: 'app-category-list',
  imports: [UiModule, IonReorder, IonReorderGroup, AlertCardComponent],
  templateUrl: './category-list.component.html',
  styleUrl: './category-list.component.scss',
})
export class CategoryListComponent {
  readonly manager = input.required<CategoryorderComponent>();

  get lastColumn() {
    return LAST_COLUMN[this.manager().segment];
  }

  get grouping() {
    return this.manager().segment === 'ordering' && this.manager().groupfunc;
  }

  /** Customers' menus have no such row, so it cannot be changed from the shop page. */
  get plateRowDisabled() {
    return this.manager().segment !== 'ordering' || !!this.manager().gv.currentScreenUrl?.includes('/shop');
  }

  groupsOf(member: Member) {
    return this.manager().groups.filter(group => belongsTo(member, group));
  }

  inSelectedGroup(member: Member) {
    return belongsTo(member, this.manager().selectedGroup);
  }

  limitIsMissing({ limit }: CategoryEntry) {
    const { limits } = this.manager();
    return !!limit && limits.length > 0 && !limits.some(row => slugOf(row.label) === slugOf(limit));
  }
}
