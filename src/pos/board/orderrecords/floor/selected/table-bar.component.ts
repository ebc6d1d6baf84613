/*
 * Holds the controls for moving or merging a table and for choosing how its dockets are shown. The
 * work itself is left to the moving, merging, list and action objects that the parent passes in.
 * What the class adds is the list of views, which depends on the signed-in user.
 */
import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { DocketType } from '../../board-keys';
import type { ListChoice } from '../../list/list-choice';
import type { CardActions } from '../../list/card-actions';
import type { TableMerging } from '../../tables/table-merging';
import type { TableMoving } from '../../tables/table-moving';
import * as floorIcons from '../icons';

useIcons(floorIcons);

/**
 * The types are the values of DocketType, while the labels are only what staff read.
 */
const views: { type: DocketType; label: string }[] = [
  { type: 'docketsview', label: 'Dockets' },
  { type: 'combinedview', label: 'Combined' },
];
/**
 * Spreading into a new array leaves the shorter list untouched for everyone else.
 */
const developersViews: typeof views = [...views, { type: 'simpleview', label: 'Simple(dev)' }];

/** Above the selected table's dockets: moving or merging it, and how its dockets are shown. */
@Component({
  selector: 'app-table-bar',
  imports: [UiModule],
  templateUrl: './table-bar.component.html',
  styles: `
    :host {
      z-index: 1;
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-8);
      padding: var(--sv-12) var(--sv-12) var(--sv-4);
    }
    :host(.scrolled) {
      box-shadow: 0 1px 0 var(--sv-line);
    }
    .views {
      display: flex;
      gap: var(--sv-4);
      margin-left: auto;
    }
    ion-button {
      --padding-start: var(--sv-12);
      --padding-end: var(--sv-12);
      min-width: 44px;
      margin: 0;
      font-size: var(--sv-s);
    }
    ion-icon[slot='icon-only'] {
      margin-inline: -4px;
      font-size: var(--sv-xl);
    }
  `,
})
export class TableBarComponent {
  @Input({ required: true }) list!: ListChoice;
  @Input({ required: true }) moving!: TableMoving;
  @Input({ required: true }) merging!: TableMerging;
  @Input({ required: true }) actions!: CardActions;

  private readonly gv = inject(GlobalVarService);

  /**
   * Looks at the user on each read, and no user gives the shorter list. Both arrays are made once
   * at load, so repeated reads return the same array and not a new one.
   */
  protected get views() {
    return this.gv.user?.developer ? developersViews : views;
  }
}
