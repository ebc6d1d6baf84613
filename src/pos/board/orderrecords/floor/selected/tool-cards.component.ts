import { Component, input } from '@angular/core';
import { isSameTable } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import * as floorIcons from '../icons';
import { LoginDateComponent } from '../login-date.component';

useIcons(floorIcons);

/** Below the selected table's dockets: its history, its QR link, its order code, its tablet and the marketplace. */
@Component({
  selector: 'app-table-tool-cards',
  imports: [UiModule, LoginDateComponent],
  templateUrl: './tool-cards.component.html',
  styleUrl: './cards.scss',
})
export class ToolCardsComponent {
  readonly board = input.required<Board>();

  protected get links() {
    const { uniqueQRlist, selectedtable } = this.board();
    return uniqueQRlist.filter(link => isSameTable(link.tblno, selectedtable));
  }
}
