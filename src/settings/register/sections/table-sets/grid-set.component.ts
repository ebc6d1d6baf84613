import { Component } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { isBrick, isPseudoCell } from '#records/layout';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { endsRun } from './grid-set';

/** The layout's cells as a plain list. */
@Component({
  selector: 'app-grid-set',
  imports: [HubParts, IonReorder, IonReorderGroup],
  templateUrl: './grid-set.component.html',
  styleUrl: './grid-set.component.scss',
})
export class GridSetComponent extends HubSection {
  protected readonly endsRun = endsRun;
  protected readonly isBrick = isBrick;
  protected readonly isPseudoCell = isPseudoCell;
}
