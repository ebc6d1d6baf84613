import { Component, input } from '@angular/core';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { isMultipleChoice } from '#records';
import { UiModule } from '#ui/controls';
import type { DraftSet } from '../draft';
import { EditorSection } from '../section';
import { ChoiceComponent } from './choice.component';
import { CostsComponent } from './costs.component';
import { linksTo } from './links';
import { problemOf } from './sets';

/** One option set: its days or its choices, and how they are picked. */
@Component({
  selector: 'app-option-set',
  imports: [UiModule, IonReorderGroup, ChoiceComponent, CostsComponent],
  templateUrl: './option-set-editor.component.html',
  styleUrl: './option-set-editor.component.scss',
  host: { class: 'sv-card', role: 'group', '[attr.aria-label]': '"Option " + (position() + 1)' },
})
export class OptionSetEditorComponent extends EditorSection {
  readonly set = input.required<DraftSet>();
  readonly position = input.required<number>();

  protected get isMultiple() {
    return isMultipleChoice(this.set());
  }

  protected get shownBy() {
    return linksTo(this.page.sets, this.set());
  }

  protected get problem() {
    return problemOf(this.set());
  }
}
