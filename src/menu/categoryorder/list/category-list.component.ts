import { Component, inject, Input, input } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { GlobalVarService } from '#app';
import { slugOf } from '#records';
import { UiModule } from '#ui/controls';
import { AlertCardComponent } from '../alerts/alert-card.component';
import type { Categories } from '../categories';
import type { CategoryEntry } from '../entries';
import { belongsTo, type Member } from '../groups/group-rules';
import type { Grouping } from '../groups/grouping';
import type { TimeLimits } from '../limits/time-limits';
import type { Pictures } from '../pictures';
import { type Segment, segments } from '../segments';

/** The categories, each with the controls of the chosen segment. */
@Component({
  selector: 'app-category-list',
  imports: [UiModule, IonReorder, IonReorderGroup, AlertCardComponent],
  templateUrl: './category-list.component.html',
  styleUrl: './category-list.component.scss',
})
export class CategoryListComponent {
  @Input({ required: true }) categories!: Categories;
  @Input({ required: true }) grouping!: Grouping;
  @Input({ required: true }) timeLimits!: TimeLimits;
  @Input({ required: true }) pictures!: Pictures;
  readonly segment = input.required<Segment>();
  private readonly gv = inject(GlobalVarService);

  get lastColumn() {
    return segments.find(({ value }) => value === this.segment())?.column;
  }

  get groupsShown() {
    return this.segment() === 'ordering' && this.grouping.groupfunc;
  }

  /** Customers' menus have no such row, so it cannot be changed from the shop page. */
  get plateRowDisabled() {
    return this.segment() !== 'ordering' || !!this.gv.currentScreenUrl?.includes('/shop');
  }

  groupsOf(member: Member) {
    return this.grouping.groups.filter(group => belongsTo(member, group));
  }

  inSelectedGroup(member: Member) {
    return belongsTo(member, this.grouping.selectedGroup);
  }

  limitIsMissing({ limit }: CategoryEntry) {
    const { limits } = this.timeLimits;
    return !!limit && limits.length > 0 && !limits.some(row => slugOf(row.label) === slugOf(limit));
  }
}
