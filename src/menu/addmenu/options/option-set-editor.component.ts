import { Component, Input, input } from '@angular/core';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { isMultipleChoice } from '#records';
import { UiModule } from '#ui/controls';
import type { DraftSet } from '../draft';
import { EditorSection } from '../section';
import { ChoiceComponent } from './choice.component';
import type { Choices } from './choices';
import { CostsComponent } from './costs.component';
import { linksTo } from './links';
import type { OptionSets } from './option-sets';
import { problemOf } from './set-rules';

/** One option set: its days or its choices, and how they are picked. */
@Component({
  selector: 'app-option-set',
  imports: [UiModule, IonReorderGroup, ChoiceComponent, CostsComponent],
  templateUrl: './option-set-editor.component.html',
  styleUrl: './option-set-editor.component.scss',
  host: { class: 'sv-card', role: 'group', '[attr.aria-label]': '"Option " + (position() + 1)' },
})
export class OptionSetEditorComponent extends EditorSection {
  @Input({ required: true }) optionSets!: OptionSets;
  @Input({ required: true }) choices!: Choices;
  readonly set = input.required<DraftSet>();
  readonly position = input.required<number>();

  protected get isMultiple() {
    return isMultipleChoice(this.set());
  }

  protected get shownBy() {
    return linksTo(this.editing.sets, this.set());
  }

  protected get problem() {
    return problemOf(this.set());
  }

  protected optbyday(weekday: number) {
    const { days = [] } = this.set();
    days[weekday].checked = !days[weekday].checked;
  }

  protected toggleDuplicatableFunc() {
    const set = this.set();
    set.toggleDuplicatable = !set.toggleDuplicatable;
    if (set.toggleDuplicatable) return;
    for (const choice of set.items) if ((choice.duplicatable ?? 0) > 1) choice.duplicatable = 0;
  }
}
