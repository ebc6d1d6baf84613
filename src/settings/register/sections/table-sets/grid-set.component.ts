import { Component, Input } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { isBrick, isPseudoCell } from '#records/layout';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { Layout } from '../layout';
import { type CellList, endsRun } from './cell-list';

/** The layout's cells as a plain list. */
@Component({
  selector: 'app-grid-set',
  imports: [HubUiModule, IonReorder, IonReorderGroup],
  templateUrl: './grid-set.component.html',
  styleUrl: './grid-set.component.scss',
})
export class GridSetComponent extends HubSection {
  @Input({ required: true }) layout!: Layout;
  @Input({ required: true }) cellList!: CellList;
  /** The list is open. */
  protected toggleGridSet = false;

  protected readonly endsRun = endsRun;
  protected readonly isBrick = isBrick;
  protected readonly isPseudoCell = isPseudoCell;
}
