import { Component, Input } from '@angular/core';
import type { Floor } from '../floor';
import type { SplitView } from '../split-view';

/** Above or beside the dockets: the state tabs, and a table shop's floor or a prepay shop's tiles. */
@Component({
  selector: 'app-table-panel',
  host: {
    '[class.fixedTab]': '!split.isSplit',
    '[class.staticsize]': 'adjustedWidth',
    '[class.editmode]': 'split.isSplit && floor.gridEditmode',
    '[style.width.px]': 'adjustedWidth',
  },
  template: `
    <div class="panel"><ng-content /></div>
    <ng-content select="app-floor-edit-bar" />
    <ng-content select="app-panel-grabber" />
  `,
  styleUrl: './table-panel.component.scss',
})
export class TablePanelComponent {
  @Input({ required: true }) split!: SplitView;
  @Input({ required: true }) floor!: Floor;

  protected get adjustedWidth() {
    return (this.split.isSplit && this.split.panelwidth) || null;
  }
}
