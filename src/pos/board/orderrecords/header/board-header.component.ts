import { Component, inject, Input } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { calendar, cashOutline, fileTray, flash, grid, home, storefront, tv } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Connection } from '#pos/orders';
import { customRefresh, lineIcon, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { ToolsMenu } from '../tools/tools-menu';

const frame = 'M96 96h320a40 40 0 0 1 40 40v240a40 40 0 0 1-40 40H96a40 40 0 0 1-40-40V136a40 40 0 0 1 40-40z';
const customSplit = lineIcon(`${frame}M208 96v320`);
const customStacked = lineIcon(`${frame}M56 224h400`);

useIcons({ calendar, cashOutline, customRefresh, customSplit, customStacked, fileTray, flash, grid, home, storefront, tv });

@Component({
  selector: 'app-board-header',
  imports: [UiModule],
  templateUrl: './board-header.component.html',
  styleUrl: './board-header.component.scss',
})
export class BoardHeaderComponent {
  @Input({ required: true }) tools!: ToolsMenu;
  protected readonly gv = inject(GlobalVarService);
  protected readonly navCtrl = inject(NavController);
  protected readonly connection = inject(Connection);
  /** The waiting list's button shows a person for each party, up to three. */
  protected readonly queue = [1, 2, 3];
}
