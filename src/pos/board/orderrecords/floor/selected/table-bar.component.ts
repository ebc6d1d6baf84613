import { Component, input } from '@angular/core';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import type { DocketType } from '../../board-state';
import * as floorIcons from '../icons';

useIcons(floorIcons);

const views: { type: DocketType; label: string }[] = [
  { type: 'docketsview', label: 'Dockets' },
  { type: 'combinedview', label: 'Combined' },
];
const developersViews: typeof views = [...views, { type: 'simpleview', label: 'Simple(dev)' }];

/** Above the selected table's dockets: moving or merging it, and how its dockets are shown. */
@Component({
  selector: 'app-table-bar',
  imports: [UiModule],
  host: { '[class.scrolled]': 'board().scrollable_content_scrolled > 30' },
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
  readonly board = input.required<Board>();

  protected get views() {
    return this.board().gv.user?.developer ? developersViews : views;
  }
}
