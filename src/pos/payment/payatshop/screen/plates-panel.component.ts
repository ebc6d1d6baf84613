import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { PlateTileComponent } from '../../addplate/plate-tile.component';
import type { LineEditing } from '../line-editing';
import { orderedPlates, plateCount } from '../rules/counter-lines';
import type { Sale } from '../sale';

/** Counts the plates that the guests have taken. */
@Component({
  selector: 'app-plates-panel',
  imports: [UiModule, PlateTileComponent],
  templateUrl: './plates-panel.component.html',
  styleUrl: './plates-panel.component.scss',
})
export class PlatesPanelComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) lines!: LineEditing;
  protected readonly plateCount = plateCount;
  protected readonly orderedPlates = orderedPlates;

  protected get hasDisplayName() {
    return this.lines.plateitemList.some(plate => plate.showname);
  }
}
