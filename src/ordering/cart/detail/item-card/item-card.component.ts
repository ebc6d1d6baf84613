import { Component, Input, type OnChanges } from '@angular/core';
import { UiModule } from '#ui/controls';
import { labelsOf, MarksComponent } from '#ui/marks';
import type { ShownItem } from '../shown-item';

const PREVIEW_LENGTH = 100;

/** The item's marks, name and description. */
@Component({
  selector: 'app-item-card',
  imports: [UiModule, MarksComponent],
  templateUrl: './item-card.component.html',
  styleUrl: './item-card.component.scss',
})
export class ItemCardComponent implements OnChanges {
  @Input({ required: true }) menu!: ShownItem;
  @Input() showsKitchenName = false;

  labels: ReturnType<typeof labelsOf> = [];
  specmarkToggle = false;
  /** The start of a description that is long enough to fold. */
  preview = '';

  ngOnChanges() {
    this.labels = labelsOf(this.menu);
    const characters = Array.from(this.menu.shortinfo ?? '');
    this.preview = !this.menu.mustReadDesc && characters.length > PREVIEW_LENGTH ? characters.slice(0, PREVIEW_LENGTH).join('') : '';
  }
}
