import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import { StateTabsComponent } from '../../list/state-tabs.component';
import { EditBarComponent } from './edit-bar.component';
import { FloorPlanComponent } from './floor-plan.component';
import { GrabberComponent } from './grabber.component';
import { PrepayTilesComponent } from './prepay-tiles.component';

/** Above or beside the dockets: the state tabs, and a table shop's floor or a prepay shop's tiles. */
@Component({
  selector: 'app-table-panel',
  imports: [UiModule, StateTabsComponent, EditBarComponent, FloorPlanComponent, GrabberComponent, PrepayTilesComponent],
  host: {
    '[class.fixedTab]': '!board().isSplit',
    '[class.staticsize]': 'adjustedWidth',
    '[class.editmode]': 'board().isSplit && board().gridEditmode',
    '[style.width.px]': 'adjustedWidth',
  },
  templateUrl: './table-panel.component.html',
  styleUrl: './table-panel.component.scss',
})
export class TablePanelComponent {
  readonly board = input.required<Board>();

  protected get adjustedWidth() {
    return (this.board().isSplit && this.board().panelwidth) || null;
  }
}
